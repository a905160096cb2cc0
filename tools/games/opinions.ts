import { legalMoves } from '@/rules/legality'
import { formatPosition, parsePosition, type Position } from '@/rules/position'
import type { Engine, Search } from '../../service/engine/search'
import type { BaseLosses } from '../../service/library/base-files'
import { Progress } from './progress'

/** The best moves of a position with their scores for the side to move, the best first. */
export type Opinion = readonly (readonly [move: string, score: number])[]

/** What a longer look has found: the best score, and those of the moves that somebody asked about. */
interface Check {
  best: number
  moves: Readonly<Record<string, number>>
}

interface Look extends Pick<Search, 'fresh'> {
  name: string
  depth: number
}

const [opinionDepth, opinionMoves] = [12, 4]
/** A position that needs more isn't worth it. */
const opinionNodes = 150_000
const checkDepth = 14
/** What an arrow would follow is looked at again and again: one look alone is wrong by more than 80 points in one of twenty. */
export const surerLooks: readonly Look[] = [
  ...[14, 15, 16, 17].map((depth) => ({ name: `${depth}`, depth, fresh: true })),
  // With what the engine remembers of other positions, as in a running service, it sees other things.
  ...[1, 2, 3, 4, 5].map((again) => ({ name: `14 again ${again}`, depth: 14, fresh: false })),
]
/** The depth ends a search, however busy the machine is. */
const movetime = 600_000

/** What an engine thinks of positions that many games share; each is thought about once. */
export class Opinions {
  private readonly opinions: Progress<string, Opinion>
  private readonly checks: Progress<string, Check>
  /** By position, move and look. */
  private readonly surer: Progress<string, { loss: number }>

  constructor(folder: string) {
    this.opinions = new Progress(`${folder}/opinions.jsonl`)
    this.checks = new Progress(`${folder}/checks.jsonl`)
    this.surer = new Progress(`${folder}/surer.jsonl`)
  }

  async of(position: Position, engine: Engine): Promise<Opinion> {
    const key = formatPosition(position)
    const known = this.opinions.found.get(key)
    if (known) return known
    const lines = (await engine.search({ position, multiPv: opinionMoves, depth: opinionDepth, nodes: opinionNodes, movetime })).at(-1) ?? []
    const opinion = lines.map(({ moves: [move = ''], score }) => [move, score] as const)
    this.opinions.set(key, opinion)
    return opinion
  }

  /** What the move loses when one looks longer. */
  async lossOf(position: Position, move: string, engine: Engine): Promise<number> {
    const known = this.knownLoss(position, move)
    if (known !== undefined) return known
    const scoreOf = (only?: readonly string[]) => bestMove(engine, position, { depth: checkDepth, only })
    const key = formatPosition(position)
    if (!this.checks.found.has(key)) {
      const [best, score] = await scoreOf()
      this.checks.set(key, { best: score, moves: { [best]: score } })
    }
    const [, score] = legalMoves(position).length > 1 ? await scoreOf([move]) : [move, this.checks.found.get(key)!.best]
    // Somebody else may have looked at another move meanwhile.
    const { best, moves } = this.checks.found.get(key)!
    const check = { best, moves: { [move]: score, ...moves } }
    this.checks.set(key, check)
    return lossIn(check, move)
  }

  knownLoss(position: Position, move: string): number | undefined {
    const key = formatPosition(position)
    const check = this.checks.found.get(key)
    if (!check || !(move in check.moves)) return undefined
    return Math.max(lossIn(check, move), ...surerLooks.map(({ name }) => this.surer.found.get(`${key} ${move} ${name}`)?.loss ?? 0))
  }

  /** Takes so many of the further looks, as far as nobody has. */
  async makeSure(position: Position, move: string, engine: Engine, looks: number): Promise<void> {
    for (const { name, ...effort } of surerLooks.slice(0, looks)) {
      const key = `${formatPosition(position)} ${move} ${name}`
      if (this.surer.found.has(key)) continue
      const [best, most] = await bestMove(engine, position, effort)
      const [, score] = best === move ? [move, most] : await bestMove(engine, position, { ...effort, only: [move] })
      this.surer.set(key, { loss: Math.max(0, most - score) })
    }
  }

  losses(): BaseLosses[] {
    return [...this.checks.found].map(([position, check]) => ({
      position, losses: Object.fromEntries(Object.keys(check.moves).map((move) => [move, this.knownLoss(parsePosition(position), move) ?? 0])),
    }))
  }
}

async function bestMove(engine: Engine, position: Position, effort: Pick<Search, 'depth' | 'only' | 'fresh'>): Promise<[move: string, score: number]> {
  const [line] = (await engine.search({ position, multiPv: 1, movetime, ...effort })).at(-1) ?? []
  if (!line) throw new Error(`no move in ${formatPosition(position)}`)
  return [line.moves[0] ?? '', line.score]
}

/** A longer look at one move alone may like it better than the best. */
function lossIn({ best, moves }: Check, move: string): number {
  return Math.max(0, best - (moves[move] ?? best))
}

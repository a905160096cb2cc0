import { formatPosition, parsePosition, type Position } from '@/rules/position'
import type { Engine, Search } from '../../service/engine/search'
import { Progress } from './progress'

/** The best moves of a position with their scores for the side to move, the best first. */
export type Opinion = readonly (readonly [move: string, score: number])[]

/** By moves, what they lose by each look so far. */
type Losses = Readonly<Record<string, readonly number[]>>

const [opinionDepth, opinionMoves] = [12, 4]
/** A position that needs more isn't worth it. */
const opinionNodes = 150_000
/** How deep one looks at a move, time after time: one look alone is wrong by more than 80 points in one of twenty. */
export const looks = [14, 15, 16]
/** The depth ends a search, however busy the machine is. */
const movetime = 600_000

/** What an engine thinks of positions that many games share; each is thought about once. */
export class Opinions {
  private readonly opinions: Progress<string, Opinion>
  /** By position. */
  private readonly lost: Progress<string, Losses>

  constructor(folder: string) {
    this.opinions = new Progress(`${folder}/opinions.jsonl`)
    this.lost = new Progress(`${folder}/losses.jsonl`)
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

  /** Takes the first so many looks at a move, as far as nobody has. Only one at a time looks at a position. */
  async lookAt(position: Position, move: string, count: number, engine: Engine): Promise<void> {
    const key = formatPosition(position)
    const known = this.lost.found.get(key)
    const losses = [...(known?.[move] ?? [])]
    if (losses.length >= count) return
    for (const depth of looks.slice(losses.length, count)) losses.push(await lossOf(position, move, depth, engine))
    this.lost.set(key, { ...known, [move]: losses })
  }

  /** Whether a move loses more: the first look says so, or all others do. */
  loses(position: Position, move: string, most: number): boolean {
    const [first = 0, ...others] = this.lost.found.get(formatPosition(position))?.[move] ?? []
    return first > most || (others.length > 1 && others.every((loss) => loss > most))
  }

  /** Somebody has taken all looks at the move. */
  isSettled(position: Position, move: string): boolean {
    return this.lost.found.get(formatPosition(position))?.[move]?.length === looks.length
  }

  /** The moves that somebody has looked at. */
  lookedAt(): { position: Position; moves: string[] }[] {
    return [...this.lost.found].map(([position, moves]) => ({ position: parsePosition(position), moves: Object.keys(moves) }))
  }
}

async function lossOf(position: Position, move: string, depth: number, engine: Engine): Promise<number> {
  const [best, most] = await bestMove(position, { depth }, engine)
  if (best === move) return 0
  const [, score] = await bestMove(position, { depth, only: [move] }, engine)
  // A look at one move alone may like it better than the best.
  return Math.max(0, most - score)
}

/** Without a memory the engine says the same to everybody who asks. */
async function bestMove(position: Position, effort: Pick<Search, 'depth' | 'only'>, engine: Engine): Promise<[move: string, score: number]> {
  const [line] = (await engine.search({ position, multiPv: 1, movetime, fresh: true, ...effort })).at(-1) ?? []
  if (!line) throw new Error(`no move in ${formatPosition(position)}`)
  return [line.moves[0] ?? '', line.score]
}

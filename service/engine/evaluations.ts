import { formatPosition, type Position } from '@/rules/position'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import type { Claim, EnginePool, Urgency } from './engine-pool'
import type { Line, Search } from './search'

/** What an engine thinks of a position, for the side to move; one line for each depth, the deepest last. */
export interface Evaluation {
  lines: Line[]
}

/** What games keep of it: the score as red sees it, and the engine's move in coordinates, "" where the game is over. */
export interface Look {
  score: number
  best: string
}

interface EvaluationRow extends Evaluation {
  key: string
  depth: number
  /** The milliseconds of the longest search so far: another of that length would find nothing new. */
  spent?: number
}

export interface Effort {
  urgency: Urgency
  movetime: number
  depth?: number
  /** An earlier result of this depth will do. */
  enough: number
  /** Is worth its whole time: it goes on after it had to make way. */
  persists?: boolean
}

export const efforts = {
  /** A position in a row of many. */
  glance: { urgency: 'review', movetime: 250, enough: 9, persists: true },
  /** One that somebody looks at. */
  look: { urgency: 'analysis', movetime: 600, enough: 12 },
  /** A game under way, where nobody waits for it. */
  sketch: { urgency: 'room', movetime: 100, enough: 7 },
  study: { urgency: 'deepening', movetime: 15_000, depth: 17, enough: 17, persists: true },
  /** The two high engines. */
  longStudy: { urgency: 'deepening', movetime: 20_000, enough: 30, persists: true },
  longestStudy: { urgency: 'deepening', movetime: 35_000, enough: 30, persists: true },
} as const satisfies Record<string, Effort>

const kept = 50_000

/** Evaluates positions, each only once. */
export class Evaluations {
  private readonly core: Core
  private readonly engines: EnginePool
  private readonly rows: Table<EvaluationRow>

  constructor(core: Core, engines: EnginePool) {
    this.core = core
    this.engines = engines
    this.rows = core.store.table('eval')
  }

  /** What earlier searches found. */
  known(position: Position): EvaluationRow | undefined {
    return this.rows.get({ key: formatPosition(position) })
  }

  /** Null when the signal ended it. `only` restricts the first moves; `hear` gets each finished depth as soon as it is known. */
  async find(
    position: Position, effort: Effort, claim: Omit<Claim, 'urgency' | 'persists'>, only?: readonly string[], hear?: Search['hear'],
  ): Promise<Evaluation | null> {
    const { urgency, movetime, depth, persists, enough } = effort
    const known = only ? undefined : this.known(position)
    if (known && (known.depth >= enough || (known.spent ?? 0) >= movetime)) return known
    const lists = await this.engines.run({ position, multiPv: 1, movetime, depth, only, hear }, { ...claim, urgency, persists })
    if (!lists) return null
    const best = lists.flatMap(([line]) => line ?? [])
    const finished = best.filter(({ unfinished }) => !unfinished)
    const lines = finished.length > 0 ? finished : best
    const found = { lines, depth: lines.at(-1)?.depth ?? 0, spent: persists ? movetime : 0 }
    if (only && lines.length > 0) return found
    // Somebody else may have looked further meanwhile.
    const before = this.known(position)
    const deepest = before && before.depth >= found.depth ? before : found
    if (deepest.depth === 0) throw new Error('the engine has no opinion')
    const spent = Math.max(before?.spent ?? 0, found.spent)
    if (deepest === found || spent !== before?.spent) this.keep({ ...deepest, key: formatPosition(position), spent })
    return deepest
  }

  /** Takes over what was found out about common positions before: nobody waits for those. */
  learn(thoughts: readonly { position: string; lines: Line[] }[]): void {
    this.core.store.transaction(() => {
      for (const { position: key, lines } of thoughts) {
        const depth = lines.at(-1)?.depth ?? 0
        if ((this.rows.get({ key })?.depth ?? 0) < depth) this.keep({ key, depth, lines })
      }
    })
  }

  private keep({ key, depth, ...doc }: EvaluationRow): void {
    const { id } = this.core.store.write('insert or replace into eval (key, depth, doc) values (?, ?, ?)', key, depth, JSON.stringify(doc))
    if (id % 100 === 0) this.core.store.write('delete from eval where rowid <= ?', id - kept)
  }
}

export function scoreOf({ lines }: Evaluation): number {
  return lines.at(-1)?.score ?? 0
}

import type { Core } from '../core/core'
import type { Table } from '../core/store'
import type { Claim, EnginePool, Urgency } from './engine-pool'
import { positionText, type Position } from './position'
import type { Line } from './search'

/** What an engine thinks of a position, for the side to move; one line for each depth, the deepest last. */
export interface Evaluation {
  lines: Line[]
}

interface EvaluationRow extends Evaluation {
  key: string
  depth: number
}

export interface Effort {
  urgency: Urgency
  movetime: number
  depth?: number
  /** An earlier result of this depth will do. */
  enough: number
}

export const efforts = {
  /** A position in a row of many. */
  glance: { urgency: 'review', movetime: 250, enough: 9 },
  /** One that somebody looks at. */
  look: { urgency: 'analysis', movetime: 600, enough: 12 },
  /** A game under way, where nobody waits for it. */
  sketch: { urgency: 'room', movetime: 100, enough: 7 },
  study: { urgency: 'deepening', movetime: 15_000, depth: 17, enough: 17 },
  longStudy: { urgency: 'deepening', movetime: 20_000, depth: 20, enough: 20 },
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

  /** Null when the signal ended it. `only` restricts the first moves. */
  async find(position: Position, effort: Effort, claim: Omit<Claim, 'urgency'>, only?: readonly string[]): Promise<Evaluation | null> {
    const key = positionText(position)
    const known = only ? undefined : this.rows.get({ key })
    if (known && known.depth >= effort.enough) return known
    const { urgency, movetime, depth } = effort
    const lists = await this.engines.run({ position, multiPv: 1, movetime, depth, only }, { ...claim, urgency })
    if (!lists) return null
    const lines = lists.flatMap(([best]) => best ?? [])
    const reached = lines.at(-1)?.depth ?? 0
    if (known && known.depth >= reached) return known
    if (reached === 0) throw new Error('the engine has no opinion')
    if (!only) this.keep({ key, depth: reached, lines })
    return { lines }
  }

  private keep(row: EvaluationRow): void {
    const { id } = this.core.store.write('insert or replace into eval (key, depth, doc) values (?, ?, ?)', row.key, row.depth, JSON.stringify({ lines: row.lines }))
    if (id % 100 === 0) this.core.store.write('delete from eval where rowid <= ?', id - kept)
  }
}

export function scoreOf({ lines }: Evaluation): number {
  return lines.at(-1)?.score ?? 0
}

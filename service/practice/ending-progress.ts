import type { EndingProgressRow } from '@/core/protocol/practice'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

interface Progress {
  uid: number
  item: string
  wins: number
  /** Moves of the shortest win. */
  best: number
  at: number
  /** The newest reports: one whose answer was lost comes again. */
  reports: readonly string[]
}

const keptReports = 50

/** Who has won which of the classic endings, how often and how fast. */
export class EndingProgress {
  private readonly core: Core
  private readonly rows: Table<Progress>

  constructor(core: Core) {
    this.core = core
    this.rows = core.store.table('ending_progress')
  }

  list(uid: number): EndingProgressRow[] {
    return this.rows.find({ uid }).map(({ item, wins, best, at }) => ({ item_id: item, wins, best_moves: best, updatetime: at }))
  }

  /** Counts a win; a report with a known id only once. */
  win(uid: number, item: string, moves: number, report: string): Pick<EndingProgressRow, 'wins' | 'best_moves'> {
    const before = this.rows.get({ uid, item })
    const reports = before?.reports ?? []
    if (before && report && reports.includes(report)) return { wins: before.wins, best_moves: before.best }
    const wins = (before?.wins ?? 0) + 1
    const best = Math.min(before?.best ?? moves, moves)
    this.rows.put({ uid, item, wins, best, at: seconds(this.core.clock), reports: report ? [...reports, report].slice(-keptReports) : reports })
    return { wins, best_moves: best }
  }
}

import { reportStates, type ReportCategory, type ReportState } from '@/core/protocol/reports'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'

export interface Report {
  id?: number
  uid: number
  target: number
  status: ReportState
  at: number
  category: ReportCategory
  content: string
  /** What the one who dealt with it says, and when. */
  remark?: string
  managetime?: number
}

/** What people have to say against others. */
export class Reports {
  private readonly core: Core
  private readonly reports: Table<Report>

  constructor(core: Core) {
    this.core = core
    this.reports = core.store.table('report')
  }

  /** What he has reported, newest first. */
  page(uid: number, page: Page): Report[] {
    return this.reports.find({ uid }, { order: 'id desc', ...page })
  }

  /** Ends what he has reported about the other. */
  settle(uid: number, target: number, status: typeof reportStates.upheld | typeof reportStates.refused, remark: string): void {
    for (const report of this.reports.find({ uid, target, status: reportStates.waiting })) {
      this.reports.put({ ...report, status, remark, managetime: seconds(this.core.clock) })
    }
  }

  /** The same again, while it waits, only changes the words. */
  file(uid: number, target: number, category: ReportCategory, content: string): void {
    const waiting = this.reports.find({ uid, target, status: reportStates.waiting }).find((report) => report.category === category)
    this.reports.put({ ...waiting, uid, target, status: reportStates.waiting, at: seconds(this.core.clock), category, content })
  }
}

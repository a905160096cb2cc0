import type { ReportCategory } from '@/core/protocol/rows'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

export interface Report {
  id?: number
  uid: number
  target: number
  /** 0 waits, 1 upheld, 2 being checked, 3 refused. */
  status: 0 | 1 | 2 | 3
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

  /** The same again, while it waits, only changes the words. */
  file(uid: number, target: number, category: ReportCategory, content: string): void {
    const waiting = this.reports.find({ uid, target, status: 0 }).find((report) => report.category === category)
    this.reports.put({ ...waiting, uid, target, status: 0, at: seconds(this.core.clock), category, content })
  }
}

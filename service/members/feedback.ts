/*
 * Stores feedback, pages through it and attaches answers. `add` limits how much one person can
 * send in a day, judging by the rows already stored, so no separate counter is kept.
 */
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Steps, Table } from '../core/store'

interface FeedbackRow {
  id?: number
  uid: number
  at: number
  category: string
  content: string
  /** Paths below the service's address. */
  images: string[]
  contact: string
  /** What the people behind the app say to it. */
  reply?: string
}

export const feedbackSteps: Steps = {
  'feedback 1': `
    create table feedback (id integer primary key autoincrement, uid integer not null, at integer not null, doc text not null);
    create index feedback_uid on feedback (uid, id);
  `,
}

const mostADay = 20

/** What people would like better. */
export class Feedback {
  private readonly core: Core
  private readonly rows: Table<FeedbackRow>

  constructor(core: Core) {
    this.core = core
    this.rows = core.store.table('feedback')
  }

  add(row: Omit<FeedbackRow, 'id' | 'at'>): void {
    const at = seconds(this.core.clock)
    // Offset 19 finds the person's twentieth newest. If that one is from today, 20 were sent today
    // and this would be the 21st; with fewer than 20 rows in all, nothing is found and he may go
    // on.
    const [first] = this.rows.find({ uid: row.uid }, { order: 'id desc', offset: mostADay - 1, limit: 1 })
    if (first && first.at >= dayStart(at)) throw refuse('今天收到了您很多反馈，请明天再来')
    this.rows.put({ ...row, at })
  }

  /** Newest first. */
  page(uid: number, page: Page): FeedbackRow[] {
    return this.rows.find({ uid }, { order: 'id desc', ...page })
  }

  /** Answers the person's newest. */
  answer(uid: number, reply: string): void {
    const [newest] = this.page(uid, { limit: 1, offset: 0 })
    // The row keeps its `id`, so it is replaced and not added again. Without feedback nothing
    // happens.
    if (newest) this.rows.put({ ...newest, reply })
  }
}

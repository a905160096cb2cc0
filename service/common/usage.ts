/*
 * Keeps the events that apps report in a table that trims itself as it grows, and answers the
 * newest for one uid or for everybody.
 */
import type { PlainObject } from '@/core/json'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

interface UsageRow {
  id?: number
  at: number
  /** As the app claims it; "" for a visitor. */
  uid: string
  event: string
  fields: PlainObject
}

const kept = 20_000

/** What apps report about their use; the newest are kept. */
export class Usage {
  private readonly core: Core
  private readonly rows: Table<UsageRow>

  constructor(core: Core) {
    this.core = core
    this.rows = core.store.table('usage')
  }

  add(event: string, uid: string, fields: PlainObject): void {
    // With little disk left the event is dropped silently; the caller isn't told.
    if (this.core.disk.isLow) return
    const id = this.rows.put({ at: seconds(this.core.clock), uid, event, fields })
    // Trims at every hundredth id only: 20,100 deletes up to 100 and leaves at most 20,000 rows,
    // which may grow by 99 until the next time.
    if (id % 100 === 0) this.core.store.write('delete from usage where id <= ?', id - kept)
  }

  /**
   * Null means everybody, while "" finds the visitors alone.
   */
  newest(uid: string | null, limit = 200): UsageRow[] {
    return this.rows.find(uid === null ? {} : { uid }, { order: 'id desc', limit })
  }
}

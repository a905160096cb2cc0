import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Steps, Table } from '../core/store'

interface Black {
  uid: number
  target: number
  at: number
}

export const blacklistSteps: Steps = {
  'blacklist 1': `
    create table black (uid integer not null, target integer not null, at integer not null, primary key (uid, target));
    create index black_at on black (uid, at);
  `,
}

/** Whom people don't want to hear from. */
export class Blacklist {
  private readonly core: Core
  private readonly rows: Table<Black>

  constructor(core: Core) {
    this.core = core
    this.rows = core.store.table('black')
  }

  has(uid: number, target: number): boolean {
    return this.rows.get({ uid, target }) !== undefined
  }

  /** Puts the target on the list, or takes him off; answers whether he stands on it now. */
  toggle(uid: number, target: number): boolean {
    if (this.rows.remove({ uid, target }) > 0) return false
    this.rows.put({ uid, target, at: seconds(this.core.clock) })
    return true
  }

  /** Newest first. */
  page(uid: number, page: Page): number[] {
    return this.rows.find({ uid }, { order: 'at desc, target', ...page }).map(({ target }) => target)
  }
}

import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'

/** The scores whose changes people can look up. */
export const scorePurses = ['strength', 'integral', 'winscore', 'credit'] as const
export type PurseName = (typeof scorePurses)[number]

interface Flow {
  id?: number
  uid: number
  purse: PurseName
  num: number
  at: number
  title: string
}

/** The one ledger of everything that adds up. */
export class Purse {
  private readonly core: Core
  private readonly flows: Table<Flow>

  constructor(core: Core) {
    this.core = core
    this.flows = core.store.table('flow')
  }

  add(uid: number, purse: PurseName, num: number, title: string, at = seconds(this.core.clock)): void {
    this.flows.put({ uid, purse, num, at, title })
  }

  /** Newest first. */
  changes(uid: number, purse: PurseName, page: Page): Flow[] {
    return this.flows.find({ uid, purse }, { order: 'id desc', ...page })
  }
}

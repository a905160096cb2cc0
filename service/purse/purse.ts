import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'

/** The scores whose changes people can look up. */
export const scorePurses = ['strength', 'integral', 'winscore', 'credit'] as const
export type PurseName = (typeof scorePurses)[number] | 'copper'

interface Flow {
  id?: number
  uid: number
  purse: PurseName
  num: number
  at: number
  title: string
  /** The record of the game that it came from. */
  chessid?: number
}

/** The one ledger of everything that adds up. */
export class Purse {
  private readonly core: Core
  private readonly flows: Table<Flow>

  constructor(core: Core) {
    this.core = core
    this.flows = core.store.table('flow')
  }

  add(uid: number, purse: PurseName, num: number, title: string, facts: Partial<Pick<Flow, 'at' | 'chessid'>> = {}): void {
    this.flows.put({ uid, purse, num, at: seconds(this.core.clock), title, ...facts })
  }

  /** Newest first. */
  changes(uid: number, purse: PurseName, page: Page): Flow[] {
    return this.flows.find({ uid, purse }, { order: 'id desc', ...page })
  }

  balance(uid: number, purse: PurseName): number {
    return Number(this.core.store.row('select total(num) as sum from flow where uid = ? and purse = ?', uid, purse)?.sum)
  }

  /** What came in since then. */
  gained(uid: number, purse: PurseName, since: number): number {
    const sql = 'select total(num) as sum from flow where uid = ? and purse = ? and at >= ? and num > 0'
    return Number(this.core.store.row(sql, uid, purse, since)?.sum)
  }

  /** What the game with that record brought. */
  gainOfGame(uid: number, purse: PurseName, chessid: number): number {
    const sql = "select total(num) as sum from flow where uid = ? and purse = ? and json_extract(doc, '$.chessid') = ?"
    return Number(this.core.store.row(sql, uid, purse, chessid)?.sum)
  }
}

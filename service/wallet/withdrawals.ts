import type { CashWay } from '@/core/protocol/wallet'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { Purse } from '../purse/purse'
import type { PayoutDesk, PayoutNotice } from './payout-desk'

export interface Withdrawal {
  id: number
  uid: number
  status: 'waiting' | 'paid' | 'returned'
  at: number
  way: CashWay
  /** In fen. */
  num: number
}

interface Parts {
  payoutDesk: PayoutDesk
  purse: Purse
}

/** Commission on its way to its owner. It leaves the purse at once, and comes back when it can't be paid out. */
export class Withdrawals {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rows: Table<Omit<Withdrawal, 'id'> & { id?: number }>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rows = core.store.table('withdrawal')
    parts.payoutDesk.listen((notice) => this.hear(notice))
  }

  ask(uid: number, way: CashWay, num: number): void {
    this.parts.purse.spend(uid, 'commission', num, '提现')
    const at = seconds(this.core.clock)
    this.parts.payoutDesk.order(this.rows.put({ uid, status: 'waiting', at, way, num }), at)
  }

  /** After a start: the desk may not have been heard. */
  resume(): void {
    for (const { id = 0, at } of this.rows.find({ status: 'waiting' })) this.parts.payoutDesk.order(id, at)
  }

  /** Word from the company that pays out. */
  hear(notice: PayoutNotice): void {
    const { id, status } = this.parts.payoutDesk.read(notice)
    const row = this.rows.get({ id })
    if (!row) throw refuse('没有这笔提现')
    if (row.status !== 'waiting') return
    this.rows.put({ ...row, status })
    if (status === 'returned') this.parts.purse.add(row.uid, 'commission', row.num, '提现退回')
  }

  waiting(uid: number): number {
    return this.rows.count({ uid, status: 'waiting' })
  }

  /** Newest first. */
  page(uid: number, page: Page): Omit<Withdrawal, 'id'>[] {
    return this.rows.find({ uid }, { order: 'id desc', ...page })
  }
}

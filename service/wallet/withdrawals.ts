import type { CashWay } from '@/core/protocol/wallet'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { Purse, TeacherPurse } from '../purse/purse'
import type { PayoutDesk, PayoutNotice } from './payout-desk'

/** What can be paid out. */
type Earnings = 'commission' | TeacherPurse

export interface Withdrawal {
  id: number
  uid: number
  purse: Earnings
  status: 'waiting' | 'paid' | 'returned'
  at: number
  /** When it was paid or came back. */
  done_at?: number
  way: CashWay
  /** In fen. */
  num: number
  /** Where it goes, if not to the user's own account there. */
  account?: string
}

/** As people read them. */
export const withdrawalStates: Readonly<Record<Withdrawal['status'], string>> = { waiting: '审核中', paid: '已打款', returned: '已退回' }

interface Parts {
  payoutDesk: PayoutDesk
  purse: Purse
}

/** Earnings on their way to their owner. They leave the purse at once, and come back when they can't be paid out. */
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

  ask(uid: number, wanted: Pick<Withdrawal, 'purse' | 'way' | 'num' | 'account'>): void {
    this.parts.purse.spend(uid, wanted.purse, wanted.num, '提现')
    const at = seconds(this.core.clock)
    this.parts.payoutDesk.order(this.rows.put({ ...wanted, uid, status: 'waiting', at }), at)
  }

  /** Has the company speak of all that he waits for, now; answers how many that were. */
  decide(uid: number, status: 'paid' | 'returned'): number {
    const waiting = this.rows.find({ uid, status: 'waiting' })
    for (const { id = 0 } of waiting) this.parts.payoutDesk.tell({ id, status })
    return waiting.length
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
    this.rows.put({ ...row, status, done_at: seconds(this.core.clock) })
    if (status === 'returned') this.parts.purse.add(row.uid, row.purse, row.num, '提现退回')
  }

  losses(uid: number): { cashPending: number } {
    return { cashPending: this.rows.count({ uid, status: 'waiting' }) }
  }

  /** Of these purses, newest first. */
  page(uid: number, purses: readonly Earnings[], { limit, offset }: Page): Withdrawal[] {
    const sql = 'select id from withdrawal where uid = ? and purse in (select value from json_each(?)) order by id desc limit ? offset ?'
    return this.core.store.rows(sql, uid, JSON.stringify(purses), limit, offset).flatMap((row) => {
      const id = Number(row.id)
      const found = this.rows.get({ id })
      return found ? { ...found, id } : []
    })
  }
}

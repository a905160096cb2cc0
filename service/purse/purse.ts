import { errnoBalanceShort } from '@/core/protocol/errno'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import { yuan } from './money'

/** The scores whose changes people can look up. */
export const scorePurses = ['strength', 'integral', 'winscore', 'credit'] as const
/** What a teacher has earned by courses and memberships, by lessons, and on other platforms. */
export const teacherPurses = ['teacher_lesson', 'teacher_cash', 'teacher_other'] as const
export type TeacherPurse = (typeof teacherPurses)[number]
/** What can be spent. Balance, commission and teachers' income are money and count in fen; copper counts in 文. */
export type Wealth = 'balance' | 'commission' | 'points' | 'copper' | TeacherPurse
export type PurseName = (typeof scorePurses)[number] | Wealth

interface FlowFacts {
  /** Missing: now. */
  at?: number
  /** A second line under the title. */
  remark?: string
  /** What was bought. */
  bookname?: string
  /** The record of the game that it came from. */
  chessid?: number
  orderid?: string
  /** Whose payment it came from. */
  friend?: number
  /** What it came in by, where a purse has several ways in. */
  source?: string
}

export interface Flow extends FlowFacts {
  id?: number
  uid: number
  purse: PurseName
  /** Below 0: it went out. */
  num: number
  at: number
  title: string
}

const shortTexts: Readonly<Record<Wealth, string>> = {
  balance: '余额不足', commission: '可提现佣金不足', points: '积分不足', copper: '铜钱不足',
  teacher_lesson: '超出可提现金额', teacher_cash: '超出可提现金额', teacher_other: '超出可提现金额',
}

const bySource = "json_extract(doc, '$.source') = ?"

/**
 * The one ledger of everything that adds up: what somebody has is the sum of his flows, and stands nowhere else. What belongs
 * together is moved in one transaction, as every operation's `run` is.
 */
export class Purse {
  private readonly core: Core
  private readonly flows: Table<Flow>

  constructor(core: Core) {
    this.core = core
    this.flows = core.store.table('flow')
  }

  add(uid: number, purse: PurseName, num: number, title: string, facts: FlowFacts = {}): void {
    if (!Number.isSafeInteger(num)) throw new Error(`${purse} moves by whole numbers, not ${num}`)
    this.flows.put({ uid, purse, num, at: seconds(this.core.clock), title, ...facts })
  }

  /** Refuses when he has less, so that nothing that can be spent falls below 0. */
  spend(uid: number, purse: Wealth, num: number, title: string, facts: FlowFacts = {}): void {
    if (!(num > 0)) throw new Error(`can't spend ${num}`)
    if (this.balance(uid, purse) < num) throw refuse(shortTexts[purse], errnoBalanceShort)
    this.add(uid, purse, -num, title, facts)
  }

  /** Newest first. */
  changes(uid: number, purse: PurseName, page: Page): Flow[] {
    return this.flows.find({ uid, purse }, { order: 'id desc', ...page })
  }

  /** What came in, newest first. */
  income(uid: number, purse: PurseName, { limit, offset }: Page): Flow[] {
    const sql = 'select id from flow where uid = ? and purse = ? and num > 0 order by id desc limit ? offset ?'
    return this.core.store.rows(sql, uid, purse, limit, offset).flatMap(({ id }) => this.flows.get({ id: Number(id) }) ?? [])
  }

  /** What came in that way, newest first. */
  incomeBy(uid: number, purse: PurseName, source: string, { limit, offset }: Page): Flow[] {
    const sql = `select id from flow where uid = ? and purse = ? and ${bySource} order by id desc limit ? offset ?`
    return this.core.store.rows(sql, uid, purse, source, limit, offset).flatMap(({ id }) => this.flows.get({ id: Number(id) }) ?? [])
  }

  /** How much came in that way since then. */
  gainedBy(uid: number, purse: PurseName, source: string, since = 0): number {
    const sql = `select total(num) as sum from flow where uid = ? and purse = ? and ${bySource} and at >= ?`
    return Number(this.core.store.row(sql, uid, purse, source, since)?.sum)
  }

  /** What came in by that friend. */
  broughtBy(uid: number, purse: PurseName, friend: number): number {
    const sql = "select total(num) as sum from flow where uid = ? and purse = ? and json_extract(doc, '$.friend') = ?"
    return Number(this.core.store.row(sql, uid, purse, friend)?.sum)
  }

  balance(uid: number, purse: PurseName): number {
    return Number(this.core.store.row('select total(num) as sum from flow where uid = ? and purse = ?', uid, purse)?.sum)
  }

  /** Of what can be spent, in yuan and 文. */
  losses(uid: number): { balance: number; commission: number; income: number; coins: number } {
    const money = (...purses: Wealth[]): number => yuan(purses.reduce((sum, name) => sum + this.balance(uid, name), 0))
    return { balance: money('balance'), commission: money('commission'), income: money(...teacherPurses), coins: this.balance(uid, 'copper') }
  }

  /** What came in since then. */
  gained(uid: number, purse: PurseName, since: number): number {
    const sql = 'select total(num) as sum from flow where uid = ? and purse = ? and at >= ? and num > 0'
    return Number(this.core.store.row(sql, uid, purse, since)?.sum)
  }

  /** What went out since then. */
  spent(uid: number, purse: PurseName, since: number): number {
    const sql = 'select total(num) as sum from flow where uid = ? and purse = ? and at >= ? and num < 0'
    return -Number(this.core.store.row(sql, uid, purse, since)?.sum)
  }

  /** What the game with that record brought. */
  gainOfGame(uid: number, purse: PurseName, chessid: number): number {
    const sql = "select total(num) as sum from flow where uid = ? and purse = ? and json_extract(doc, '$.chessid') = ?"
    return Number(this.core.store.row(sql, uid, purse, chessid)?.sum)
  }
}

import { errnoAlreadySigned } from '@/core/protocol/errno'
import type { SignInRank } from '@/core/protocol/rewards'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { CourseLevels } from '../orders/course-levels'
import type { Orders } from '../orders/orders'
import { yuan } from '../purse/money'
import type { Purse } from '../purse/purse'
import type { Coupons } from '../wallet/coupons'

export interface SignIn {
  id?: number
  uid: number
  /** When the day began. */
  day: number
  at: number
  /** How many days in a row it was. */
  streak: number
  /** Of the day itself, and those that the days in a row brought on top. */
  points: number
  extra: number
  /** What its coupon is worth, in fen. */
  coupon?: number
  /** Days of a course membership. */
  vipDays?: number
}

export interface Signer {
  uid: number
  last_day: number
  /** Until then; a missed day ends it. */
  streak: number
  days: number
  points: number
  coupons: number
  vipDays: number
}

interface Parts {
  coupons: Coupons
  courseLevels: CourseLevels
  orders: Orders
  purse: Purse
}

const day = 86_400
const first = 5
const most = 10
const gift = { every: 7, points: 20 }
const coupon = { every: 15, amount: 500, least: 5000, days: 30 }
const membership = { every: 30, days: 3 }

export const signInRule = [
  `每天可签到一次，零点（北京时间）开始新的一天。首日得 ${first} 积分，连续签到每天多得 1 积分，每天最多 ${most} 积分。`,
  `每连续签到 ${gift.every} 天，额外奖励 ${gift.points} 积分。`,
  `每连续签到 ${coupon.every} 天，奖励 ${yuan(coupon.amount)} 元代金券一张，购买满 ${yuan(coupon.least)} 元的课程时可用，${coupon.days} 天内有效。`,
  `每连续签到 ${membership.every} 天，奖励 ${membership.days} 天课程VIP。`,
  '中断一天后，连续天数重新计算。',
].map((line) => `<p>${line}</p>`).join('')

/** All that a sign-in brought, in SQL. */
const gain = `(doc ->> '$.points' + doc ->> '$.extra')`

const newSigner = { last_day: 0, streak: 0, days: 0, points: 0, coupons: 0, vipDays: 0 }

/** Who comes back every day, and what that brings. */
export class SignIns {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rows: Table<SignIn>
  private readonly signers: Table<Signer>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rows = core.store.table('sign_in')
    this.signers = core.store.table('signer')
  }

  /** Once a day. */
  sign(uid: number, at = seconds(this.core.clock)): SignIn {
    const today = dayStart(at)
    const last = this.signers.get({ uid })?.last_day ?? 0
    // He may have signed for tomorrow, while the calendar was ahead.
    if (this.rows.get({ uid, day: today }) || last === today + day) throw refuse('今日已签到', errnoAlreadySigned)
    const known = this.signer(uid, today)
    const streak = known.streak + 1
    const row: SignIn = {
      uid, day: today, at, streak, points: Math.min(most, first + streak - 1), extra: streak % gift.every === 0 ? gift.points : 0,
      ...this.presents(uid, streak, at),
    }
    this.rows.put(row)
    const points = row.points + row.extra
    this.signers.put({
      uid, last_day: today, streak, days: known.days + 1, points: known.points + points, coupons: known.coupons + Number(Boolean(row.coupon)),
      vipDays: known.vipDays + (row.vipDays ?? 0),
    })
    this.parts.purse.add(uid, 'points', points, '每日签到', { remark: `连续签到 ${streak} 天`, at })
    return row
  }

  signer(uid: number, today = this.today): Signer {
    const known = this.signers.get({ uid }) ?? { uid, ...newSigner }
    return known.last_day < today - day ? { ...known, streak: 0 } : known
  }

  ofToday(uid: number): SignIn | undefined {
    return this.rows.get({ uid, day: this.today })
  }

  /** The place of a sign-in on its day: by what it brought, then by who was first. */
  placeOf({ day: start, points, extra, id = 0 }: SignIn): number {
    return Number(this.core.store.row(`select count(*) as n from sign_in where day = ? and (${gain}, -id) >= (?, ?)`, start, points + extra, -id)?.n)
  }

  /** What his last one brought. */
  lastOf({ uid, last_day }: Signer): SignIn | undefined {
    return this.rows.get({ uid, day: last_day })
  }

  /** Newest first. */
  page(uid: number, page: Page): SignIn[] {
    return this.rows.find({ uid }, { order: 'id desc', ...page })
  }

  ranked(rank: SignInRank, { limit, offset }: Page): Signer[] {
    const signersBy = (order: 'streak' | 'points', since: number) =>
      this.core.store.rows(`select uid from signer where last_day >= ? order by ${order} desc, uid limit ? offset ?`, since, limit, offset)
    const lists: Readonly<Record<SignInRank, () => readonly { uid?: unknown }[]>> = {
      today: () => this.rows.find({ day: this.today }, { order: `${gain} desc, id`, limit, offset }),
      zong: () => signersBy('streak', this.today - day),
      jifen: () => signersBy('points', 0),
    }
    return lists[rank]().map(({ uid }) => this.signer(Number(uid)))
  }

  forget(uid: number): void {
    this.rows.remove({ uid })
    this.signers.remove({ uid })
  }

  private presents(uid: number, streak: number, at: number): Pick<SignIn, 'coupon' | 'vipDays'> {
    const { coupons, courseLevels, orders } = this.parts
    const presents: Pick<SignIn, 'coupon' | 'vipDays'> = {}
    if (streak % coupon.every === 0) {
      coupons.give(uid, { amount: coupon.amount, least: coupon.least, name: '签到奖励券', description: '购买单门课程时可用' }, at + coupon.days * day)
      presents.coupon = coupon.amount
    }
    const level = courseLevels.first
    // Days bring nothing to whoever has it for ever.
    if (streak % membership.every === 0 && level && !orders.isForEver(uid, level)) {
      orders.extend(uid, level, membership.days)
      presents.vipDays = membership.days
    }
    return presents
  }

  private get today(): number {
    return dayStart(seconds(this.core.clock))
  }
}

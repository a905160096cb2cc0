import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import { errnoNotFound } from '@/core/protocol/errno'
import type { Page, Table } from '../core/store'
import type { Purse } from '../purse/purse'

interface Worth {
  /** In fen, as `least`: the price from which it is good. */
  amount: number
  least: number
  name: string
  description: string
}

export interface Coupon extends Worth {
  id?: number
  uid: number
  /** Unix seconds. */
  until: number
  /** What it was spent on. */
  orderid?: string
}

export interface CouponOfferRow extends Worth {
  id: number
  /** How many are left. */
  remaining: number
  /** How long it is good for after the exchange. */
  days: number
  /** What it costs. */
  points: number
}

const day = 86_400
const mostShown = 100

/** Money off lessons, which points can buy. Each is good for one order. */
export class Coupons {
  private readonly core: Core
  private readonly purse: Purse
  private readonly coupons: Table<Coupon>
  private readonly shelf: Table<CouponOfferRow>

  constructor(core: Core, purse: Purse) {
    this.core = core
    this.purse = purse
    this.coupons = core.store.table('coupon')
    this.shelf = core.store.table('coupon_offer')
  }

  offer(row: CouponOfferRow): void {
    this.shelf.put(row)
  }

  offers(page: Page): CouponOfferRow[] {
    return this.shelf.find({}, { order: 'id', ...page })
  }

  give(uid: number, { amount, least, name, description }: Worth, until: number): void {
    this.coupons.put({ uid, until, amount, least, name, description })
  }

  /** His own that is still good. */
  get(uid: number, id: number): Coupon | undefined {
    const coupon = this.coupons.get({ id, uid })
    return coupon && !coupon.orderid && coupon.until > seconds(this.core.clock) ? coupon : undefined
  }

  /** Those that bring most come first. */
  usable(uid: number): Coupon[] {
    return this.page(uid, true, { limit: mostShown, offset: 0 }).sort((a, b) => b.amount - a.amount)
  }

  /** For an order that was placed while it was good; false when another one was faster. */
  spend(uid: number, id: number, orderid: string): boolean {
    const coupon = this.coupons.get({ id, uid })
    if (!coupon || coupon.orderid) return false
    this.coupons.put({ ...coupon, orderid })
    return true
  }

  exchange(uid: number, id: number): CouponOfferRow {
    const offer = this.shelf.get({ id })
    if (!offer) throw refuse('没有这张代金券', errnoNotFound)
    if (offer.remaining < 1) throw refuse('已抢完')
    this.purse.spend(uid, 'points', offer.points, '兑换代金券', { remark: offer.name })
    this.shelf.put({ ...offer, remaining: offer.remaining - 1 })
    this.give(uid, offer, seconds(this.core.clock) + offer.days * day)
    return offer
  }

  count(uid: number, good: boolean): number {
    return Number(this.core.store.row(`select count(*) as n from coupon where uid = ? and ${condition(good)}`, uid, seconds(this.core.clock))?.n)
  }

  /** The good ones begin with the one that ends first, the others with the one that ended last. */
  page(uid: number, good: boolean, { limit, offset }: Page): Coupon[] {
    const sql = `select id from coupon where uid = ? and ${condition(good)} order by until ${good ? 'asc' : 'desc'}, id limit ? offset ?`
    return this.core.store.rows(sql, uid, seconds(this.core.clock), limit, offset).flatMap(({ id }) => this.coupons.get({ id: Number(id) }) ?? [])
  }
}

function condition(good: boolean): string {
  return good ? '(until > ? and orderid is null)' : '(until <= ? or orderid is not null)'
}

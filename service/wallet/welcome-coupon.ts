/*
 * Decides who is told of the welcome coupon and gives it out once. Both offer and claim ask isFor
 * first, and one row for each user remembers the last offer and the claim.
 */
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Table } from '../core/store'
import type { Purchases } from '../orders/purchases'
import type { Coupon, Coupons } from './coupons'

interface Welcome {
  uid: number
  /** The last time. */
  offered_at: number
  claimed_at?: number
}

interface Parts {
  coupons: Coupons
  purchases: Purchases
}

const day = 86_400
/**
 * In fen: 20 yuan off from a price of 100.
 */
const coupon: Pick<Coupon, 'amount' | 'least' | 'name' | 'description'> = {
  amount: 2000, least: 10_000, name: '新人礼券', description: '购买单门课程时可用',
}
const goodFor = 30

/** A coupon for whoever has never bought anything, once. */
export class WelcomeCoupon {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rows: Table<Welcome>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rows = core.store.table('welcome_coupon')
  }

  /** Whether to speak of it now: until it is claimed, and once a day. */
  offer(uid: number): boolean {
    const now = seconds(this.core.clock)
    const known = this.rows.get({ uid })
    // Calendar days count, not 24 hours: after an offer at 23:50 the next may come at 00:10.
    if (!this.isFor(uid) || (known && known.offered_at >= dayStart(now))) return false
    this.rows.put({ uid, offered_at: now })
    return true
  }

  claim(uid: number): void {
    // The row is read again only to tell the two refusals apart.
    if (!this.isFor(uid)) throw refuse(this.rows.get({ uid })?.claimed_at ? '您已领取过新人礼券' : '新人礼券仅限未购买过的用户领取')
    const now = seconds(this.core.clock)
    this.parts.coupons.give(uid, coupon, now + goodFor * day)
    this.rows.put({ uid, offered_at: now, claimed_at: now })
  }

  /**
   * Visitors have uid 0 and are left out.
   */
  private isFor(uid: number): boolean {
    return uid > 0 && !this.rows.get({ uid })?.claimed_at && !this.parts.purchases.hasBought(uid)
  }
}

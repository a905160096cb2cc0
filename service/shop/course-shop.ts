/*
 * Works out what a course or a whole series costs a buyer, describes the order for it, and hands
 * the goods over when the purchases call back. The order methods only check and return a
 * description, which the caller places with a source added; the constructor registers the two
 * deliver callbacks that get the order later. Because ownership, credit and coupons may change
 * between those moments, delivery tests them again, and it returns a refusal where the order
 * methods throw one. Sums are reckoned in fen, while plan prices, bundle prices and the expected
 * price come in yuan and pass through fen().
 */
import { lessonLink } from '@/core/protocol/app-link'
import { errnoAlreadyOwned, errnoNotFound, errnoOfferChanged } from '@/core/protocol/errno'
import type { BundleRow } from '@/core/protocol/lessons'
import type { Accounts } from '../accounts/accounts'
import type { Notices } from '../chat/notices'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse, type Refusal } from '../core/refusal'
import { bundleRow } from '../lessons/bundle'
import { isFree, type Lesson, type Plan, type Series } from '../lessons/course'
import type { Lessons } from '../lessons/lessons'
import type { Possessions } from '../lessons/possessions'
import type { Blacklist } from '../members/blacklist'
import type { Order, Purchases } from '../orders/purchases'
import { fen } from '../purse/money'
import type { Purse } from '../purse/purse'
import type { Coupons } from '../wallet/coupons'

interface Parts {
  accounts: Accounts
  blacklist: Blacklist
  coupons: Coupons
  lessons: Lessons
  notices: Notices
  possessions: Possessions
  purchases: Purchases
  purse: Purse
}

/** What is ordered: everything that its price depends on. */
export interface CourseChoice {
  /** Of the course. */
  id: number
  /** Who gets it: the buyer, or a friend. */
  receiver: number
  /**
   * The id of one of the plans that plansFor() offers this buyer; any other is refused unless the
   * course is free.
   */
  plan: number
  /** 0 for none. */
  coupon: number
  /** In yuan: what the buyer has seen. */
  expected: number
}

/**
 * Taken from the signature of place(), so what is built here has to fit it; `source` is left out
 * below because the caller adds it.
 */
type Wanted = Parameters<Purchases['place']>[1]

/**
 * In seconds, like the clock reading that end() adds it to.
 */
const day = 86_400

/** Sells courses, alone and as whole series, for oneself and for a friend. */
export class CourseShop {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    parts.purchases.sell('lesson', { deliver: (order) => this.deliverCourse(order) })
    parts.purchases.sell('series', { deliver: (order) => this.deliverSeries(order) })
  }

  /** Refuses what this buyer can't buy for that receiver. */
  lessonFor(uid: number, id: number, receiver: number): Lesson {
    const { accounts, blacklist, lessons } = this.parts
    const lesson = lessons.need(id)
    if (receiver !== uid) {
      if (accounts.get(receiver).closed_at) throw refuse('该棋友已注销账号')
      if (blacklist.has(receiver, uid)) throw refuse('对方暂不接受您的礼物')
      if (isFree(lesson)) throw refuse('免费课程无需赠送，对方可以直接学习')
    }
    // No days are passed, so hindrance() assumes a purchase for ever: whoever has the course for a
    // time gets through if it has a plan without end.
    const hindrance = this.hindrance(uid, lesson, receiver)
    if (hindrance) throw hindrance
    return lesson
  }

  /** The plans that he can take: whoever has the course for a time can have it for ever, less what he has paid. */
  plansFor(uid: number, { id, plans }: Lesson, receiver: number): { plan: Plan; credited: number }[] {
    const isUpgrade = receiver === uid && this.parts.possessions.isOwned(uid, id)
    const credited = isUpgrade ? this.paidBefore(uid, id) : 0
    // The credit stops at the plan's price, so what is left can't fall below 0. With 3000 fen paid
    // before, a plan of 50 yuan still costs 2000 fen, and one of 20 yuan is credited 2000 and
    // costs nothing.
    return plans.filter(({ days }) => !isUpgrade || days < 0).map((plan) => ({ plan, credited: Math.min(credited, fen(plan.price)) }))
  }

  /** Null: it costs nothing. */
  order(uid: number, { id, receiver, plan, coupon, expected }: CourseChoice): Omit<Wanted, 'source'> | null {
    const lesson = this.lessonFor(uid, id, receiver)
    if (isFree(lesson)) return null
    const chosen = this.plansFor(uid, lesson, receiver).find((one) => one.plan.id === plan)
    if (!chosen) throw refuse('该规格已下架，请重新选择', errnoOfferChanged)
    const { plan: { days }, credited } = chosen
    const off = coupon ? this.parts.coupons.get(uid, coupon) : undefined
    const full = fen(chosen.plan.price) - credited
    // The coupon's minimum is held against what is left after the credit, not against the plan's
    // price: 100 yuan with 3000 fen credited leaves 7000, so a coupon that asks for 8000 is
    // refused.
    if (coupon && (!off || off.least > full)) throw refuse('该代金券不可用，请重新选择', errnoOfferChanged)
    // A coupon worth more than the rest gives 0, not a negative price. That is still an order to
    // place, unlike the null for a free course.
    const price = Math.max(0, full - (off?.amount ?? 0))
    if (fen(expected) !== price) throw refuse('价格已更新', errnoOfferChanged)
    // `coupon` and `credited` are left out when they are 0; deliverCourse() then skips the coupon
    // and reads the credit as 0.
    return { type: 'lesson', item: itemOf(id, uid, receiver), price, title: lesson.bookname, days, ...(coupon && { coupon }), ...(credited && { credited }) }
  }

  /** Makes a course that costs nothing the user's own. */
  take(uid: number, lesson: number): void {
    // Checks nothing itself, so order() must have answered null first. `until: 0` means no end, as
    // in end().
    this.parts.possessions.give(uid, 'lesson', lesson, { until: 0, orderid: '' })
  }

  bundle(uid: number, id: number): { series: Series; all: Lesson[]; bundle: BundleRow } {
    const { lessons, possessions } = this.parts
    const series = lessons.needSeries(id)
    if (!series.bundle) throw refuse('该系列不整套出售', errnoNotFound)
    const all = lessons.lessonsOf(id)
    // The row is made for this buyer, so its price may differ from one to the next; a price of 0
    // or less counts as owning everything.
    const bundle = bundleRow(series, all, possessions.buyer(uid, id))
    if (bundle.isbuy || bundle.price <= 0) throw refuse('您已拥有该合集的全部课程', errnoAlreadyOwned)
    return { series, all, bundle }
  }

  orderSeries(uid: number, id: number, expected: number): Omit<Wanted, 'source'> {
    const { series, bundle } = this.bundle(uid, id)
    if (fen(expected) !== fen(bundle.price)) throw refuse('价格已更新', errnoOfferChanged)
    // 0 validity days become -1, the mark for no end. Passed on as 0 they would make end() answer
    // the very second of delivery.
    return { type: 'series', item: String(id), price: fen(bundle.price), title: seriesTitle(series), days: bundle.validity_days || -1 }
  }

  /** Why nobody can sell it to him; `days`: for so long, -1 for ever. */
  private hindrance(uid: number, lesson: Lesson, receiver: number, days = -1): Refusal | null {
    const { possessions } = this.parts
    const { isbuy, forEver } = possessions.access(receiver, lesson)
    // Only an exact 0 counts as sold out; whatever else left() answers lets the sale go on.
    if (isbuy !== 1) return possessions.left(lesson) === 0 ? refuse('该课程已售罄') : null
    if (receiver !== uid) return refuse('对方已拥有该课程')
    // Whoever has it for a time may only go on to having it for ever: with 30 days running, an
    // order for 90 more is refused as already owned.
    const isLonger = !forEver && days < 0 && lesson.plans.some((plan) => plan.days < 0)
    return isLonger ? null : refuse('您已拥有该课程', errnoAlreadyOwned)
  }

  /** In fen: for the time that he has the course now. */
  private paidBefore(uid: number, lesson: number): number {
    // Pricing and delivery both use this sum. If an order was priced with credit 0 and he then
    // pays 3000 fen for a term by another order, 3000 > 0 makes deliverCourse() refuse the old
    // price.
    return this.parts.purchases.paidBy(uid, this.parts.possessions.termOrder(uid, lesson))
  }

  private deliverCourse({ id: orderid, uid, item, coupon, days, price, credited = 0 }: Order): Refusal | null {
    const { accounts, coupons, lessons, notices, possessions, purse } = this.parts
    const id = lessonOfOrder(item)
    // "12" is course 12 for the buyer himself, "12 34" the same course for user 34; without a
    // second number the receiver falls back to the buyer.
    const [, receiver = uid] = item.split(' ').map(Number)
    const lesson = lessons.get(id)
    if (!lesson) return refuse('该课程已下架', errnoNotFound)
    const hindrance = this.hindrance(uid, lesson, receiver, days)
    if (hindrance) return hindrance
    // Ordered before he bought it for a time: it costs him less now.
    if (price > 0 && receiver === uid && this.paidBefore(uid, id) > credited) return refuse('价格已更新', errnoOfferChanged)
    // spend() both takes the coupon and tells whether it could, so it stands after the tests that
    // merely read. No refusal is returned after it, which would cost him the coupon for nothing.
    if (coupon && !coupons.spend(uid, coupon, orderid)) return refuse('代金券已被使用，请重新下单', errnoOfferChanged)
    const until = this.end(days)
    // The points go to whoever pays, for a gift too.
    if (lesson.integral > 0) purse.add(uid, 'points', lesson.integral, '购买课程赠送', { remark: lesson.bookname, orderid })
    if (receiver === uid) {
      possessions.give(uid, 'lesson', id, { until, orderid })
      return null
    }
    const { nickname } = accounts.get(uid)
    possessions.give(receiver, 'lesson', id, { until, orderid, gift_uid: uid, gift_intro: `${nickname} 赠送` })
    notices.tell(receiver, 'system', {
      title: '您收到一份礼物', content: `${nickname}（uid: ${uid}）送给您课程《${lesson.bookname}》，已放入“我的课程”，打开即可学习。`,
      link: lessonLink(id),
    })
    return null
  }

  private deliverSeries({ id: orderid, uid, item, days }: Order): Refusal | null {
    const { lessons, possessions, purse } = this.parts
    const id = Number(item)
    const series = lessons.series(id)
    if (!series) return refuse('该合集已下架', errnoNotFound)
    if (possessions.isSeriesOwned(uid, id)) return refuse('您已拥有该合集', errnoAlreadyOwned)
    // Has to be summed before give() changes what he owns. Of courses worth 10, 20 and 30 points
    // where he has the second already, he gets 40.
    const points = lessons.lessonsOf(id).filter((lesson) => !possessions.isOwned(uid, lesson.id)).reduce((sum, { integral }) => sum + integral, 0)
    if (points > 0) purse.add(uid, 'points', points, '购买课程赠送', { remark: seriesTitle(series), orderid })
    possessions.give(uid, 'series', id, { until: this.end(days), orderid })
    return null
  }

  /**
   * Counted from the delivery, not from the order: 30 days add 2,592,000 seconds. Missing or
   * negative days give 0, which is no end.
   */
  private end(days = -1): number {
    return days < 0 ? 0 : seconds(this.core.clock) + days * day
  }
}

function seriesTitle({ name }: Series): string {
  return `${name}（合集）`
}

/** The same course for oneself and for each friend are different things to order. */
function itemOf(lesson: number, uid: number, receiver: number): string {
  return receiver === uid ? String(lesson) : `${lesson} ${receiver}`
}

/**
 * Reads the first part of what itemOf() writes, with or without a receiver. The sharing of
 * teachers' income uses it too, so the form of the item must stay readable here.
 */
export function lessonOfOrder(item: string): number {
  return Number(item.split(' ')[0])
}

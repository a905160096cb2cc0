/*
 * Brings two different replies, for a single course and for a series, into one `CourseOffer`, so
 * that the order page can treat both alike. `readLessonOffer` keeps the plans and coupons it was
 * sent, while `readSeriesOffer` makes one plan of the bundle and has no coupons. Both take the
 * payment methods, the balance and the reminder from `readPayable`. Fields are typed as unknown
 * until the readers have converted them.
 */
import { isPlainObject, numberOf, record, records, textOf, type FieldsOf } from '@/core/json'
import type { LessonPurchase, LessonSpecRow, Payable, SeriesPurchase } from '@/core/protocol/shop'
import type { CouponRow } from '@/core/protocol/wallet'
import { normalizeSeriesBundle } from '@/network/lessons/lesson-rows'
import { readPayMethods, type PayMethod } from '@/network/wallet/shop-api'
import { readCoupon, type Coupon } from '@/network/wallet/wallet-api'
import { readLessonSpec, type LessonSpec } from './lesson-spec'

/** What is for sale on the page: a course, or a whole series of them. */
export interface CourseOffer {
  title: string
  cover: string
  /** What it costs otherwise. */
  marketPrice: number
  specs: readonly LessonSpec[]
  coupons: readonly Coupon[]
  /** Good for nothing here, whatever is chosen. */
  disabledCoupons: readonly Coupon[]
  methods: readonly PayMethod[]
  balance: number
  /** HTML. */
  remind: string
  /** The friend who is to get it. */
  receiver: { uid: string; nickname: string; avatar: string } | null
  /**
   * Set for a series only; a single course has null.
   */
  series: SeriesBrief | null
}

export interface SeriesBrief {
  total: number
  ownedCount: number
  fullPrice: number
  /** What the owned courses take off it. */
  deduction: number
  /** How long it will be the buyer's. */
  validityText: string
  /**
   * `isOwned` tells the courses the buyer already has from those the series would add.
   */
  lessons: { id: string; bookname: string; isOwned: boolean }[]
}

/** Coupons that go with prices of this user's own replace the others. */
interface Quoted {
  quote_coupon_list: unknown
}

export function readLessonOffer(value: unknown): CourseOffer {
  const data = record<LessonPurchase & Quoted>(value)
  const { bookname, images, marketprice } = record<LessonPurchase['lesson']>(data.lesson)
  // An empty list counts as quoted too: it replaces `coupon_list` and leaves no disabled coupons,
  // instead of falling back to the general ones.
  const isQuoted = Array.isArray(data.quote_coupon_list)
  // Read even when there is no friend; whether `receiver` is set depends on `giftMember` being an
  // object.
  const { uid, nickname, avatar } = record<NonNullable<LessonPurchase['giftMember']>>(data.giftMember)
  return {
    title: textOf(bookname).trim(),
    cover: textOf(images).trim(),
    marketPrice: numberOf(marketprice),
    specs: records<LessonSpecRow>(data.spec_list).map(readLessonSpec),
    coupons: readCoupons(isQuoted ? data.quote_coupon_list : data.coupon_list),
    disabledCoupons: isQuoted ? [] : readCoupons(data.discoupon_list),
    ...readPayable(data),
    receiver: isPlainObject(data.giftMember) ? { uid: textOf(uid), nickname: textOf(nickname).trim(), avatar: textOf(avatar).trim() } : null,
    series: null,
  }
}

/** null for a series that isn't there. */
export function readSeriesOffer(value: unknown): CourseOffer | null {
  const data = record<SeriesPurchase>(value)
  const series = record<SeriesPurchase['series']>(data.series)
  // An absent series has no positive id, and ends here before a plan is made of its bundle.
  if (numberOf(series.id) <= 0) return null
  // The price to compare with depends on what is owned: with 2 courses owned, 30 for the remaining
  // ones and a market price of 150 it is 30; with none owned it is 150. A validity of 0 days or
  // less becomes day -1, which `specDaysText` reads as without end.
  const { price, fullPrice, marketprice, remainSum, ownedCount, deduction, validityDays } = normalizeSeriesBundle(data.bundle)
  // The service's own wording wins; only when it is blank is the text made from the days.
  const validityText = textOf(record<SeriesPurchase['bundle']>(data.bundle).validity_text).trim()
  return {
    title: `${textOf(series.name).trim()}（合集）`,
    cover: textOf(series.cover).trim(),
    marketPrice: ownedCount > 0 ? remainSum : marketprice,
    specs: [{ specId: 'bundle', price, originalPrice: null, discountName: '', day: validityDays > 0 ? validityDays : -1, isChosen: true }],
    coupons: [],
    disabledCoupons: [],
    ...readPayable(data),
    receiver: null,
    series: {
      total: numberOf(series.total), ownedCount, fullPrice, deduction,
      validityText: validityText || (validityDays > 0 ? `有效期：${validityDays}天` : '永久有效'),
      lessons: records<SeriesPurchase['series']['lessons'][number]>(series.lessons).map(({ id, bookname, isbuy }) => ({
        id: textOf(id), bookname: textOf(bookname).trim(), isOwned: numberOf(isbuy) > 0,
      })),
    },
  }
}

function readCoupons(list: unknown): Coupon[] {
  return records<CouponRow>(list).map(readCoupon)
}

/**
 * Spread into both offers, so its keys must stay those of `CourseOffer`.
 */
function readPayable({ payment, credit2 }: FieldsOf<Payable>) {
  return { methods: readPayMethods(payment), balance: numberOf(credit2), remind: textOf(record<Payable['payment']>(payment).remind).trim() }
}

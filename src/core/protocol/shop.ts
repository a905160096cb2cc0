import type { BundleRow } from './lessons'
import type { CouponRow } from './wallet'

/** What an order is for: a lesson, a series of lessons, a membership, or balance. */
export const orderTypes = ['lesson', 'series', 'vip', 'credit2'] as const
export type OrderType = (typeof orderTypes)[number]

/** Companies that take the money in their own apps. */
export const payCompanies = ['wechat', 'ali'] as const
export type PayCompany = (typeof payCompanies)[number]

export interface PayWay {
  /** "credit" is the balance, "iap" a store's own payment. */
  method: PayCompany | 'credit' | 'iap'
  name: string
  /** 1: it is offered. */
  status: 0 | 1
}

/** How something can be paid; amounts are in yuan. */
export interface Payable {
  payment: { method: PayWay[]; remind: string }
  /** The user's balance. */
  credit2: number
}

/** An amount of balance that is for sale. */
export interface TopupOffer {
  id: number
  num: number
  price: number
  /** Its name in the store, for payments by "iap". */
  productId: string
}

export interface BalanceOffer extends Payable {
  goods: TopupOffer[]
}

export interface NewTopup {
  /** "" for an amount of the user's own. */
  good_id: number | string
  price: number
  num: number
  method: string
}

/** A membership for some days, -1 for ever. */
export interface PlanOffer {
  spec_id: number
  /** "月卡", or with notes: "月卡 | 每天1元". */
  spec_name: string
  spec_price: number
  spec_marketprice: number
  spec_day: number
}

/** What the AI membership costs, and the user's own while he has one. */
export interface AiMembershipOffer {
  level: { id: number; level_name: string; membervip?: MembershipTerm; spec_list: PlanOffer[] }
}

/** The membership of a teacher's courses. */
export interface CourseLevelOffer {
  id: number
  level_name: string
  images: string
  buyimages: string
  headimg: string
  teachername: string
  /** null for whoever doesn't have it. */
  membervip: MembershipTerm | null
  description: { xue: string; xi: string; lian: string; chai: string }
  spec_list: PlanOffer[]
}

export interface CourseLevels {
  level_list: CourseLevelOffer[]
  /** HTML. */
  vip_know: string
  vip_agreement: string
}

export interface PlanPurchase extends Payable {
  vip_level: string
  spec: PlanOffer
  price: number
  images: string
}

/** What a membership opens; shown when `isnew` is 1. */
export interface Benefit {
  isnew: 0 | 1
  name: string
  /** The name of its picture. */
  ico: string
  bz: string
  val: string
  desc: string
  /** Where a member finds it, "" for nowhere in particular. */
  page: string
}

/** Somebody who leads a group of those who have paid. */
export interface SupportContact {
  nickname: string
  avatar: string
  /** The picture of the code that leads to the group. */
  qrcode: string
}

/** For which order, and how: as its own page would ask. */
export interface OrderCall {
  ordertype: OrderType
  orderid: string
}

export interface StoreReceipt extends OrderCall {
  receipt: string
  productId: string
  transactionId: string
  version: string
}

/** What the page of the service's own cashier tells the app around it. */
export interface CashierWord {
  cashier: 'paid' | 'refused'
}

/** For how long a lesson can be bought, and for how much. */
export interface LessonSpecRow {
  spec_id: number
  spec_price: number
  /** What this user pays, where it is less. */
  quote_price?: number
  /** Why it is less; without one he is a member. */
  quote_reason?: string
  /** -1 for ever. */
  spec_day: number
  /** 1: it is chosen until the user takes another. */
  ischoose: 0 | 1
}

/** What a lesson costs this user, or the friend whom he gives it to. */
export interface LessonPurchase extends Payable {
  lesson: { bookname: string; images: string; marketprice: number }
  spec_list: LessonSpecRow[]
  /** His coupons, the best one first. */
  coupon_list: CouponRow[]
  /** Those that aren't good for this lesson, whatever it costs. */
  discoupon_list: CouponRow[]
  /** Who gets it. */
  giftMember?: { nickname: string; uid: number; avatar: string }
}

/** With another price than the one that the user has seen nothing is ordered. */
export interface NewLessonOrder {
  id: number | string
  method: string
  spec_id: number | string
  /** 0 for none. */
  coupon_id: number | string
  giftUid?: number | string
  source?: string
  expected_price: number
}

/** What a whole series costs this user. */
export interface SeriesPurchase extends Payable {
  series: { id: number; name: string; cover: string; total: number; lessons: { id: number; bookname: string; isbuy: 0 | 1 }[] }
  /** How long it will be his, in words. */
  bundle: BundleRow & { validity_text: string }
}

export interface MembershipTerm {
  /** The last day, "2027-01-31", or "永久有效". */
  validity: string
  /** Days since it began; the first one counts. */
  use_time: number
  /** "剩余 3 天", or "永久有效". */
  remain_time: string
}

/*
 * Sells top-ups, memberships, courses and series, and carries their payments. A purchase runs in
 * steps: a fetch shows the offer and the ways to pay, an order call places it, orderOf takes the
 * order's id from the reply, and that id goes into payFromBalance or into preparePayment and then
 * queryPayment. Several methods return the raw reply, alone or beside the parsed values, so that
 * the caller can judge failures. The readers at the bottom accept loosely typed rows.
 */
import { isPlainObject, numberOf, record, records, textOf } from '@/core/json'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { Benefit, NewLessonOrder, NewTopup, OrderType, Payable, PayCompany, PayWay, PlanOffer, StoreReceipt, SupportContact, TopupOffer } from '@/core/protocol/shop'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'

/** A way to pay that is offered. */
export interface PayMethod {
  name: string
  /**
   * The service's own key for this way to pay, trimmed.
   */
  method: string
}

export interface TopupGood {
  id: string
  num: number
  price: number
  productId: string
}

/** A membership for some days. */
export interface Plan {
  specId: string
  /** "年卡", perhaps with notes: "年卡 | 每天0.7元". */
  specName: string
  price: number
  marketPrice: number
  /** -1 for ever; null: not told. */
  days: number | null
}

export type AiBenefit = Record<'name' | 'ico' | 'bz' | 'desc' | 'page', string>

/**
 * Maps a company to its two operations. The satisfies clause makes a company without an entry a
 * compile error, yet keeps the literal names.
 */
const companyOps = {
  wechat: { prepare: 'wx_app', query: 'wx_query' },
  ali: { prepare: 'ali_app', query: 'ali_query' },
} as const satisfies Record<PayCompany, object>

export type ShopApi = ReturnType<typeof createShopApi>

export function createShopApi(api: Pick<ApiClient, 'callApi'>) {
  return {
    fetchBalance: async () => {
      const reply = await api.callApi('balance', 'init')
      // The reply is handed on beside the parsed values, because an empty list or a balance of 0
      // doesn't tell by itself whether the call succeeded.
      const { goods, credit2, payment } = dataOf(reply)
      return { reply, goods: records<TopupOffer>(goods).map(readGood), balance: numberOf(credit2), methods: readPayMethods(payment) }
    },

    orderTopup: (topup: NewTopup) => api.callApi('balance', 'addOrder', topup),

    fetchPlan: async (spec_id: string) => {
      const reply = await api.callApi('vip', 'buy_init', { spec_id })
      // The payment part is used twice: for the ways to pay, and for the reminder text that comes
      // with them.
      const { vip_level, spec, price, images, payment, credit2 } = dataOf(reply)
      return {
        reply,
        level: textOf(vip_level),
        plan: readPlan(record<PlanOffer>(spec)),
        price: numberOf(price),
        picture: textOf(images),
        balance: numberOf(credit2),
        methods: readPayMethods(payment),
        remind: textOf(record<Payable['payment']>(payment).remind),
      }
    },

    // The price the user was shown goes along with the order. An empty source is left out of the
    // request instead of being sent as ''.
    orderPlan: (spec_id: string, expected_price: number, source: string) =>
      api.callApi('vip', 'buyVip', { spec_id, expected_price, ...(source && { source }) }),

    // An empty lessonId sends an empty request, which asks for levels without reference to a
    // course.
    fetchCourseLevels: (lessonId: string) => api.callApi('vip', 'init', lessonId ? { lesson_id: lessonId } : {}),

    payFromBalance: (ordertype: OrderType, orderid: string) => api.callApi('pay', 'credit2', { ordertype, orderid }),

    /** What a course costs the user, or the friend who is to get it. */
    fetchLessonPurchase: (id: string, giftUid: string) => api.callApi('confirm', 'init', { id, ...(giftUid && { giftUid }) }),

    fetchSeriesPurchase: (id: string) => api.callApi('series', 'orderInit', { id }),

    /** A free course is the user's own at once: "owned already" is its success. */
    orderLesson: ({ giftUid, source, ...order }: NewLessonOrder) =>
      api.callApi('confirm', 'addOrder', { ...order, ...(giftUid && { giftUid }), ...(source && { source }) }),

    // A series order names the way to pay and the expected price at once.
    orderSeries: (id: string, method: string, expected_price: number, source: string) =>
      api.callApi('series', 'addOrder', { id, method, expected_price, ...(source && { source }) }),

    /** What the company's app needs, or a picture to scan with another phone. */
    preparePayment: (company: PayCompany, ordertype: OrderType, orderid: string, isScan: 0 | 1) =>
      api.callApi('pay', companyOps[company].prepare, { ordertype, orderid, isScan }),

    /** A success once it is paid. */
    queryPayment: (company: PayCompany, ordertype: OrderType, orderid: string): Promise<ResultRecord> =>
      api.callApi('pay', companyOps[company].query, { ordertype, orderid }),

    verifyReceipt: (receipt: StoreReceipt) => api.callApi('pay', 'iap', receipt),

    /** What the AI membership opens; [] without an answer. */
    async fetchBenefits(): Promise<AiBenefit[]> {
      // A failed call becomes null, and the line below turns that into an empty list, so callers
      // need no error handling.
      const reply = await api.callApi('data', 'init').catch(() => null)
      // The flag is compared as a number, so both 1 and '1' count; rows without it are dropped.
      return records<Benefit>(reply && dataOf(reply).vsko_level).filter(({ isnew }) => Number(isnew) === 1).map(readBenefit)
    },

    /** Who leads the group of those who have paid; null when there is none. */
    async fetchSupportContact(): Promise<SupportContact | null> {
      const reply = await api.callApi('common', 'payed_init').catch(() => null)
      // With no reply the record is empty, and the contact comes out as null.
      const { nickname, avatar, qrcode } = record<SupportContact>(reply && dataOf(reply).kefu)
      // The picture of the code is what makes a contact usable, so a name or an avatar without it
      // still gives null.
      return qrcode ? { nickname: textOf(nickname), avatar: textOf(avatar), qrcode: textOf(qrcode) } : null
    },
  }
}

/** "" unless it was placed. */
export function orderOf(reply: ResultRecord): string {
  // A failed reply gives '' even if its data holds an orderid, and so does a success whose data is
  // no object.
  return succeeded(reply) && isPlainObject(reply.data) ? textOf(reply.data.orderid) : ''
}

export function readPlan(row: Partial<Record<keyof PlanOffer, unknown>>): Plan {
  // Absent days must be tested before the conversion, which would turn them into a number and lose
  // the difference between not told and 0. A value of -1 passes through as it is.
  return {
    specId: textOf(row.spec_id),
    specName: textOf(row.spec_name).trim(),
    price: numberOf(row.spec_price),
    marketPrice: numberOf(row.spec_marketprice),
    days: row.spec_day === undefined || row.spec_day === null ? null : numberOf(row.spec_day),
  }
}

function readGood(row: Partial<Record<keyof TopupOffer, unknown>>): TopupGood {
  return { id: textOf(row.id), num: numberOf(row.num), price: numberOf(row.price), productId: textOf(row.productId).trim() }
}

export function readPayMethods(payment: unknown): PayMethod[] {
  // A payment of the wrong shape gives an empty list. Ways without a method or with a status other
  // than 1 are dropped before the texts are trimmed; a status of '1' counts too.
  return records<PayWay>(record<Payable['payment']>(payment).method)
    .filter(({ method, status }) => method && Number(status) === 1)
    .map(({ method, name }) => ({ method: textOf(method).trim(), name: textOf(name).trim() }))
}

function readBenefit(row: Partial<Record<keyof Benefit, unknown>>): AiBenefit {
  // An empty bz falls back to val, and a blank desc then falls back to the result: bz '', val 'x'
  // and desc ' ' give 'x' for both.
  const bz = textOf(row.bz) || textOf(row.val)
  return { name: textOf(row.name), ico: textOf(row.ico), bz, desc: textOf(row.desc).trim() || bz, page: textOf(row.page) }
}

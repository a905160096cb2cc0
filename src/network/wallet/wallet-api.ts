/*
 * Reads and moves what a user owns: commission, cash, balance, score, copper coins and coupons.
 * Paged lists share one loader and pass their rows to a reader; the different kinds of flows all
 * end in the same four fields, so one view can show them. Single fetches for commission, payout
 * and team return the reply beside a parsed value that is null on failure. Calls that spend
 * something are passed straight to the API and leave its reply to the caller.
 */
import { numberOf, record, textOf, type FieldsOf } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import type { AlipayAccount, CashSetting, CashWay, CommissionSummary, CouponOffer, CouponRow, FlowRow, TeamRow } from '@/core/protocol/wallet'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { apiLists } from '@/network/list-page'
import type { ListPage } from '@/utils/paged-list'
import { profileAvatar } from '@/utils/pictures/avatar'

/** One change of what a user owns, as its list shows it. */
export interface WalletFlow {
  title: string
  subtitle: string
  /**
   * Negative for what went out, as in a withdrawal of -20.
   */
  num: number
  addtime: string
}

export type FlowType = 'commissionlog' | 'cashlog' | 'balance' | 'score' | 'copper'
export type TeamLevel = 1 | 2 | 3

export interface Commission {
  /** His level in the programme, "" without one. */
  levelname: string
  addtime: string
  nopayCommission: number
  ruleHtml: string
  /** The address of a picture, "" without one. */
  banner: string
}

/** Whom money goes to. */
export interface PayoutAccount {
  /**
   * Empty for the WeChat account, which comes without one here; an Alipay account is reported only
   * if it has one.
   */
  id: string
  nickname: string
  avatar: string
}

export interface CashOffer {
  /**
   * Amounts that can be chosen; those not above 0 have been dropped.
   */
  cashNums: number[]
  /** A WeChat account is missing. */
  needAuth: boolean
  wechat: PayoutAccount | null
  nopayCommission: number
  cashRuleHtml: string
  /** 0 for no bound. */
  low: number
  /**
   * Reads as 0 when the service sends none.
   */
  max: number
}

export type WalletApi = ReturnType<typeof createWalletApi>

export function createWalletApi(api: Pick<ApiClient, 'callApi'>) {
  const list = apiLists(api)
  // Keyed by FlowType, so a new type without a loader fails to compile.
  const flowPages: Readonly<Record<FlowType, (page: number) => Promise<ListPage<WalletFlow>>>> = {
    commissionlog: (page) => list('commission', 'commissionlog', { page }, (row) => {
      const { title, bookname, remark } = texts(row)
      // The name of what was bought comes before the remark. With title ' 71 ', bookname 年卡 and
      // remark 好友 the row reads 编号：71 over 年卡.
      return flow(row, named('编号：', title), bookname || remark)
    }),
    cashlog: (page) => list('commission', 'cashlog', { page }, (row) => {
      const { title, remark } = texts(row)
      // The status leads, and the title moves to the second line. Without a remark the labelled
      // status is '', so the title takes the first line and appears in the second as well.
      return flow(row, named('状态：', remark) || title, named('备注：', title))
    }),
    // Balance and score share one operation and differ only in credittype: credit2 here, credit1
    // for the score.
    balance: (page) => list('mycoin', 'getList', { credittype: 'credit2', page }, readCoins),
    score: (page) => list('mycoin', 'getList', { credittype: 'credit1', page }, readCoins),
    // A row without a remark gets a general title, and the game is named only when there is a
    // chessid: 7 gives 对局 #7.
    copper: (page) => list('copper', 'flowList', { page }, (row) =>
      flow(row, texts(row).remark || '铜钱变动', named('对局 #', textOf(row.chessid)))),
  }

  return {
    fetchFlows: (type: FlowType, page: number) => flowPages[type](page),

    fetchCommission: async () => {
      const reply = await api.callApi('commission', 'init')
      // Parsed only on success, so that a refusal isn't shown as a commission of 0; the reply
      // still carries its message.
      return { reply, commission: succeeded(reply) ? readCommission(dataOf(reply)) : null }
    },

    fetchCashOffer: async () => {
      const reply = await api.callApi('commission', 'getCashSetting')
      return { reply, offer: succeeded(reply) ? readCashOffer(dataOf(reply)) : null }
    },

    /** Null when there is none, or nobody can tell. */
    async fetchAlipay(): Promise<PayoutAccount | null> {
      // A failed call and a missing account end the same way, as null, so a caller can't tell them
      // apart.
      const reply = await api.callApi('self', 'ali_get').catch(() => null)
      const { user_id, nick_name, avatar } = record<AlipayAccount>(reply && dataOf(reply))
      const id = textOf(user_id).trim()
      return id ? { id, nickname: textOf(nick_name).trim(), avatar: profileAvatar(avatar) } : null
    },

    // The attempt comes from the caller and goes out unchanged, here as in the two exchanges
    // below; nothing in this module creates or repeats one.
    withdraw: (cash_way: CashWay, cash_num: number, pay_account: string, attempt: string) =>
      api.callApi('commission', 'cash', { cash_way, cash_num, pay_account, attempt }),

    fetchTeam: async () => {
      const reply = await api.callApi('team', 'init')
      const { total1, total2, total3, memberLevel, description, rule } = dataOf(reply)
      // Guards the mapping below against a description that is no list; empty paragraphs are
      // dropped after it.
      const paragraphs: unknown[] = Array.isArray(description) ? description : []
      // Built before success is checked, but handed out only on success. A member level of 0 or
      // none counts as 1.
      const team = {
        totals: { 1: numberOf(total1), 2: numberOf(total2), 3: numberOf(total3) },
        memberLevel: numberOf(memberLevel) || 1,
        descriptions: paragraphs.map(textOf).filter(Boolean),
        ruleHtml: textOf(rule).trim(),
      }
      return { reply, team: succeeded(reply) ? team : null }
    },

    // The service wants the level as a word: 2 is sent as level2.
    fetchFriends: (level: TeamLevel, page: number) => list('team', 'getList', { level: `level${level}`, page }, readFriend),

    fetchCouponCounts: async () => {
      // Neither a reply nor a catch here: a rejected call reaches the caller as a rejection.
      const { total, disable_total } = dataOf(await api.callApi('coupon', 'init'))
      return { able: numberOf(total), disable: numberOf(disable_total) }
    },

    fetchCoupons: (type: 'able' | 'disable', page: number) => list('coupon', 'getCoupons', { type, page }, readCoupon),

    fetchExchangeRule: async () => textOf(dataOf(await api.callApi('getcoupon', 'init')).rule).trim(),

    fetchCouponOffers: (page: number) => list('getcoupon', 'getCoupons', { page }, readOffer),

    exchangeCoupon: (id: string, attempt: string) => api.callApi('getcoupon', 'exchange', { id, attempt }),

    claimCopperTask: (key: string) => api.callApi('copper', 'taskClaim', { key }),

    exchangeCopper: (tier: number, attempt: string) => api.callApi('copper', 'exchange', { tier, attempt }),
  }
}

type FlowFields = FieldsOf<FlowRow> & { readonly bookname?: unknown }

/**
 * Missing fields become '' and blanks are trimmed, so the fallbacks with || in the flow readers
 * work on spaces, too.
 */
function texts({ title, remark, bookname }: FlowFields) {
  return { title: textOf(title).trim(), remark: textOf(remark).trim(), bookname: textOf(bookname).trim() }
}

/** "" for nothing. */
function named(name: string, value: string): string {
  // An empty value returns itself, so a label never stands alone and callers can chain a fallback
  // with ||.
  return value && `${name}${value}`
}

function flow({ num, addtime }: FlowFields, title: string, subtitle: string): WalletFlow {
  // Thousands separators have to go before the conversion: '1,200' becomes 1200. The number is
  // made a text first because replaceAll exists only on strings, and a plain -20 comes through
  // unchanged. What can't be read, such as 'x', gives 0.
  return { title, subtitle, num: numberOf(textOf(num).replaceAll(',', '')), addtime: textOf(addtime).trim() }
}

function readCoins(row: FlowFields): WalletFlow {
  const { title, remark } = texts(row)
  return flow(row, title, named('备注：', remark))
}

function readCommission(data: FieldsOf<CommissionSummary> & { readonly levelname?: unknown }): Commission {
  // The rule and the banner lie together in one nested object; without it both are ''.
  const { description, image } = record<{ description: string; image: string }>(data.rule)
  return {
    levelname: textOf(data.levelname).trim(), addtime: textOf(data.addtime), nopayCommission: numberOf(data.nopay_commission),
    ruleHtml: textOf(description).trim(), banner: textOf(image).trim(),
  }
}

function readCashOffer({ cash_nums, needAuth, authMember, nopay_commission, cashrule, low_max }: FieldsOf<CashSetting>): CashOffer {
  const { nickname, avatar } = record<NonNullable<CashSetting['authMember']>>(authMember)
  const { low, max } = record<CashSetting['low_max']>(low_max)
  // Anything but a list gives no amounts instead of failing in the mapping below.
  const amounts: unknown[] = Array.isArray(cash_nums) ? cash_nums : []
  // Any needAuth other than 0 asks for an account. The wechat account depends on authMember being
  // there at all, so an empty nickname doesn't hide it.
  return {
    cashNums: amounts.map(numberOf).filter((amount) => amount > 0),
    needAuth: numberOf(needAuth) !== 0,
    wechat: authMember ? { id: '', nickname: textOf(nickname).trim(), avatar: profileAvatar(avatar) } : null,
    nopayCommission: numberOf(nopay_commission),
    cashRuleHtml: textOf(record<CashSetting['cashrule']>(cashrule).description).trim(),
    low: numberOf(low),
    max: numberOf(max),
  }
}

function readFriend({ uid, avatar, nickname, addtime, commission, total }: FieldsOf<TeamRow>) {
  return {
    uid: textOf(uid), avatar: profileAvatar(avatar), nickname: textOf(nickname).trim(), addtime: textOf(addtime).trim(),
    commission: numberOf(commission), total: numberOf(total),
  }
}

export type Coupon = ReturnType<typeof readCoupon>

export function readCoupon({ id, amount, valueDesc, conditions, condition, category_name, name, endAt, validity, description }: FieldsOf<CouponRow>) {
  // valueDesc is used only if amount is null or absent; an amount of 0 stands.
  const worth = numberOf(amount ?? valueDesc)
  const lessons = textOf(category_name).trim()
  // A nameless coupon is named after its worth: 10 gives 10元代金券. An end of exactly '0' means no
  // date and becomes '', while the anchors leave a date that merely contains a 0 alone. Named
  // lessons take precedence over the general condition in the use text.
  return {
    id: textOf(id), amount: worth, conditions: textOf(conditions).trim(), name: textOf(name).trim() || `${worth}元代金券`,
    endAt: textOf(endAt ?? validity).replace(/^0$/, ''), description: textOf(description).trim(),
    /** What it is good for. */
    use: lessons ? `${lessons}可使用` : textOf(condition).trim(),
  }
}

function readOffer({ id, amount, conditions, name, days2, integral, is_end }: FieldsOf<CouponOffer>) {
  // Unlike a user's own coupon, an offer without a name stays nameless; days comes from days2, and
  // it has ended only if is_end reads as 1.
  return {
    id: textOf(id), amount: numberOf(amount), conditions: textOf(conditions).trim(), name: textOf(name).trim(), days: numberOf(days2),
    points: numberOf(integral), isEnd: numberOf(is_end) === 1,
  }
}

export type CouponOfferItem = ReturnType<typeof readOffer>

import type { Member } from './members'

/** Something to do for copper coins. */
export interface CopperTask {
  key: string
  /** A "video" is counted by its own platform, everything else is claimed. */
  type: 'video' | 'claim'
  title: string
  reward: number
  progress: number
  total: number
  /** 0 to do, 1 to claim, 2 done. */
  status: 0 | 1 | 2
  /** Of videos: how many are left today, and how long the next one has to wait. */
  remainTimes?: number
  waitSeconds?: number
}

/** A change of a purse. */
export interface FlowRow {
  title: string
  remark: string
  num: number
  addtime: number
  /** The record of the game that it came from. */
  chessid?: number
}

export interface CommissionSummary {
  /** When his first friend came; missing before. */
  addtime?: number
  /** In yuan, as all money here. */
  nopay_commission: number
  /** HTML. */
  rule: { description: string }
}

export const cashWays = ['wechat', 'alipay'] as const
export type CashWay = (typeof cashWays)[number]

/** What can be paid out, and to whom. */
export interface CashSetting {
  cash_nums: number[]
  /** 1: no WeChat account is linked. */
  needAuth: 0 | 1
  authMember?: { nickname: string; avatar: string }
  nopay_commission: number
  cashrule: { description: string }
  low_max: { low: number; max: number }
  cash_way: CashWay[]
}

/** An Alipay account that money goes to. */
export interface AlipayAccount {
  user_id: string
  nick_name: string
  avatar: string
}

/** Friends on three levels: one's own, theirs, and so on. */
export interface TeamSummary {
  total1: number
  total2: number
  total3: number
  /** How many levels he may see. */
  memberLevel: number
  /** HTML. */
  description: string[]
  rule: string
}

export interface TeamRow {
  uid: number
  avatar: string
  nickname: string
  addtime: number
  /** What came in by him, in yuan. */
  commission: number
  /** How many he has brought himself. */
  total: number
}

/** Money off a lesson; some fields go out under two names. */
export interface CouponRow {
  id: number
  amount: number
  valueDesc: string
  /** The least price that it is good for, and the same in words. */
  conditions: number
  condition: string
  name: string
  category_name: string
  /** Unix seconds, 0 for ever. */
  endAt: number
  validity: number
  description: string
}

/** A coupon that points can buy. */
export interface CouponOffer {
  id: number
  amount: number
  conditions: string
  name: string
  /** How many days it will be good for. */
  days2: number
  integral: number
  /** 1: none is left. */
  is_end: 0 | 1
}

/** `attempt` is a random text of the tap that confirmed: asked again with the same, the service repeats its answer and moves nothing. */
export interface Attempted {
  attempt: string
}

/** An amount and whether it is shown. */
export interface PurseCell {
  num: number
  numShow: 0 | 1
}

/** The purse of copper coins and how it fills; a limit of 0 is none. */
export interface CopperInfo {
  /** 1: coins can be exchanged. */
  exchange_enabled: 0 | 1
  balance: number
  today_gain: number
  day_total_cap: number
  /** For each move of one's own in a rated game, times `vip_multiple` for members. */
  step_coin: number
  vip_multiple: number
  exchange_rate: number
  exchange_tiers: number[]
  exchange_day_used: number
  exchange_day_limit: number
  rule: string
  /** 1: a video doubles what a game has brought. */
  ad: { status: 0 | 1; adpid: string }
}

export interface SelfSummary {
  /** Balance and reward. */
  centerList: [{ content: [PurseCell, PurseCell] }]
  /** The third holds the points. */
  topTab: [object, object, { num: number }]
  memberinfo: Member & { credit3: number }
  /** 1: he has a membership of courses. */
  vip: number
  /** 1: there are any to buy. */
  vip_sale: number
  qvx_vip: number
}

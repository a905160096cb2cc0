/** What a day's sign-in stands for. */
export interface SignInDay {
  /** The place among those who signed in today. */
  paiming: number
  /** The points that it brought. */
  qd_jifen: number
  /** Days in a row, and all of them. */
  qd_num: number
  qd_count_num: number
}

/** The four figures also stand beside `todayinfo`, which is empty until today's sign-in. */
export interface SignInInfo extends SignInDay {
  /** HTML. */
  rule: string
  todayinfo: SignInDay | Record<string, never>
  memberinfo: { nickname: string; avatar: string }
}

/** By what today's sign-in brought, by days in a row, by all points. */
export const signInRanks = ['today', 'zong', 'jifen'] as const
export type SignInRank = (typeof signInRanks)[number]

export interface SignInRankRow {
  uid: number
  nickname: string
  /** The points of the day, and those that came on top. */
  qd_jifen: number
  qd_jljifen: number
  /** Days in a row, and all of them. */
  qd_num: number
  total_num: number
  totaljifen: number
  paiming: number
}

/** What a sign-in brought; the reasons of coupon and membership stand in two places. */
export interface SignInRewardRow {
  qd_jifen: number
  jifenreason: string
  /** A coupon, in yuan. */
  quan?: { amount: number; quanreason: string }
  quanreason?: string
  /** Days of a course membership. */
  vip?: { days: number; vipreason: string }
  vipreason?: string
  /** "YYYY-MM-DD HH:mm". */
  qd_time: string
}

export interface SignInTotals {
  zong: { jifentotal: number; quannum: number; vipdays: number }
}

/** Minutes of study, and the points that they are worth. */
export interface StudyTimeInfo {
  today_exchange: number
  today_duration: number
  canexchange: number
  /** How many minutes bring points today. */
  remain_duration: number
  /** The percentage of accounts that studied less: today, and ever. */
  ranking: number
  total_ranking: number
  total_ranking_available: boolean
  total_exchange: number
  total_duration: number
  /** HTML. */
  rule: string
}

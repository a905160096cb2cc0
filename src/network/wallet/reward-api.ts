/*
 * Handles daily sign-ins, their ranks and rewards, and the exchange of study time. The factory's
 * methods call the API and pass the unwrapped data to the readers at the bottom, which trim texts
 * and turn figures into numbers. Exported item types are derived from those readers, so a changed
 * reader changes its type too. Signing in reports a lost connection as a result, while the other
 * single requests let it reject.
 */
import { isPlainObject, numberOf, record, textOf, type FieldsOf } from '@/core/json'
import { errnoAlreadySigned, localFailureErrno } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { SignInDay, SignInInfo, SignInRank, SignInRankRow, SignInRewardRow, SignInTotals } from '@/core/protocol/rewards'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { apiLists } from '@/network/list-page'
import { formatServiceTime } from '@/utils/dates'
import { profileAvatar } from '@/utils/pictures/avatar'

/**
 * Sent with the rank list only; the reward list names no page size.
 */
const psize = 20

type SignInState = ReturnType<typeof readInfo>
export type SignInRankItem = ReturnType<typeof readRank>
export type SignInReward = ReturnType<typeof readReward>
export type StudyTime = Awaited<ReturnType<RewardApi['fetchStudyTime']>>
type RewardApi = ReturnType<typeof createRewardApi>

/** What coming back every day and studying brings. */
export function createRewardApi(api: Pick<ApiClient, 'callApi'>) {
  const list = apiLists(api)
  return {
    /** Rejects without a connection. */
    fetchSignInInfo: async () => readInfo(dataOf(await api.callApi('qiandao', 'qdinfo'))),

    /** `alreadySigned`: today's sign-in stands, though this one was refused. */
    async submitSignIn() {
      // A failed call becomes null, so that the result can say lost: true and the caller can tell
      // a broken connection from a refusal by the service.
      const reply = await api.callApi('qiandao', 'qiandao').catch(() => null)
      if (!reply) return { ok: false, lost: true, alreadySigned: false, message: '网络异常，请稍后重试' }
      const { errno, message } = reply
      // A refusal counts as signed either by its own errno or, under the general failure errno, by
      // its message: '您已签过' contains 已签, '失败' doesn't. Dropping the second test would report a
      // standing sign-in as a failure.
      const alreadySigned = errno === errnoAlreadySigned || (errno === localFailureErrno && message.includes('已签'))
      return { ok: succeeded(reply), lost: false, alreadySigned, message }
    },

    fetchSignInRankPage: (type: SignInRank, page: number) => list('qiandao', 'getPaihangList', { type, page, psize }, readRank),

    fetchSignInRewardPage: (page: number) => list('qiandao', 'getRewardList', { page }, readReward),

    fetchSignInRewardSummary: async () => {
      // The totals lie one level down, under zong; figures missing there read as 0.
      const { jifentotal, quannum, vipdays } = record<SignInTotals['zong']>(dataOf(await api.callApi('qiandao', 'jlinfo')).zong)
      return { points: numberOf(jifentotal), coupons: numberOf(quannum), vipDays: numberOf(vipdays) }
    },

    async fetchStudyTime() {
      const reply = await api.callApi('studytime', 'init')
      // 1 is an answer here, too.
      if (!succeeded(reply) && reply.errno !== 1) throw new Error(reply.message || '学习时长加载失败，请重试')
      // The errno is replaced by 0 so that the data is unwrapped for a reply with errno 1 as well,
      // which was let through above.
      const data = dataOf({ ...reply, errno: 0 })
      // Zero or less means no rank and becomes null below, as does any rank when
      // total_ranking_available is exactly false: 80 with that flag gives null, 80 without the
      // field stays 80.
      const totalRanking = numberOf(data.total_ranking)
      return {
        todayExchange: numberOf(data.today_exchange), todayDuration: numberOf(data.today_duration), canExchange: numberOf(data.canexchange),
        remainDuration: numberOf(data.remain_duration),
        /** null: there is none yet. */
        ranking: numberOf(data.today_duration) > 0 ? numberOf(data.ranking) : null,
        totalRanking: data.total_ranking_available === false || totalRanking <= 0 ? null : totalRanking,
        totalExchange: numberOf(data.total_exchange), rule: textOf(data.rule).trim(),
      }
    },

    exchangeStudyTime: () => api.callApi('studytime', 'exchange'),
  }
}

function readInfo(data: FieldsOf<SignInInfo>) {
  // A filled object is what proves a sign-in; an empty array or an empty object leaves it false.
  const signed = isPlainObject(data.todayinfo) && Object.keys(data.todayinfo).length > 0
  const today = record<SignInDay>(data.todayinfo)
  const { nickname, avatar } = record<SignInInfo['memberinfo']>(data.memberinfo)
  // Looks for today's value first and falls back field by field to the same name at the top level.
  // A 0 in today's record is kept, since only null or undefined falls through.
  const figure = (name: keyof SignInDay) => numberOf(today[name] ?? data[name])
  return {
    rule: textOf(data.rule).trim(), signedToday: signed, nickname: textOf(nickname).trim(), avatar: profileAvatar(avatar),
    /** The place among today's, 0 without one; the points of today; days in a row, and all. */
    place: figure('paiming'), points: figure('qd_jifen'), streak: figure('qd_num'), days: figure('qd_count_num'),
  }
}

/**
 * The state before anything is loaded, made by the same reader so that its shape can't drift from
 * a real answer. Importers share this one object, so it must not be changed in place.
 */
export const noSignIn: SignInState = readInfo({})

function readRank({ uid, nickname, qd_jifen, qd_jljifen, qd_num, totaljifen, total_num }: FieldsOf<SignInRankRow>) {
  return {
    uid: textOf(uid).trim(), nickname: textOf(nickname).trim(), points: numberOf(qd_jifen), extra: numberOf(qd_jljifen), streak: numberOf(qd_num),
    totalPoints: numberOf(totaljifen), days: numberOf(total_num),
  }
}

function readReward(row: FieldsOf<SignInRewardRow>) {
  // The inner record is read leniently, and whether the reward exists is decided below: without a
  // quan object the coupon is null, not an amount of 0. The reason may stand inside it or on the
  // row, and the inner one wins. Membership works the same way.
  const { amount, quanreason } = record<NonNullable<SignInRewardRow['quan']>>(row.quan)
  const { days, vipreason } = record<NonNullable<SignInRewardRow['vip']>>(row.vip)
  return {
    points: numberOf(row.qd_jifen), reason: textOf(row.jifenreason).trim(), time: formatServiceTime(textOf(row.qd_time).trim()),
    coupon: isPlainObject(row.quan) ? { amount: numberOf(amount), reason: textOf(quanreason ?? row.quanreason).trim() } : null,
    membership: isPlainObject(row.vip) ? { days: numberOf(days), reason: textOf(vipreason ?? row.vipreason).trim() } : null,
  }
}

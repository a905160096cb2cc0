/*
 * Answers the app's requests about daily sign-ins and study time rewards. The work is done by
 * signIns and studyRewards; here their results are put under the field names that the app reads,
 * or into a sentence for the user. The operations keep no state of their own and act for the uid
 * of the call. Lists are cut into pages of one fixed size.
 */
import { signInRanks, type SignInDay, type SignInRankRow, type SignInRewardRow } from '@/core/protocol/rewards'
import { wholeAddress } from '../core/addresses'
import { minuteText } from '../core/clock'
import { yuan } from '../purse/money'
import type { Operations, Service } from '../service'
import { oneOf, page } from '../wire/input'
import { apiOps, say } from '../wire/registry'
import { signInRule, type SignIn } from './sign-ins'

const psize = 20

export function rewardOperations({ accounts, signIns, studyRewards }: Service): Operations {
  function dayOf(uid: number): { isSigned: boolean; figures: SignInDay } {
    // Without a sign-in today, place and points are 0, but the streak and the number of days are
    // still given.
    const today = signIns.ofToday(uid)
    const { streak, days } = signIns.signer(uid)
    return {
      isSigned: today !== undefined,
      figures: { paiming: today ? signIns.placeOf(today) : 0, qd_jifen: today ? today.points + today.extra : 0, qd_num: streak, qd_count_num: days },
    }
  }

  return {
    api: apiOps({
      'qiandao/qdinfo': {
        who: 'user',
        run({ uid, address }) {
          const { isSigned, figures } = dayOf(uid)
          const { nickname, avatar } = accounts.get(uid)
          // The figures go out twice: in todayinfo, which is empty before today's sign-in, and at
          // the top level in either case.
          return { rule: signInRule, todayinfo: isSigned ? figures : {}, memberinfo: { nickname, avatar: wholeAddress(avatar, address) }, ...figures }
        },
      },
      'qiandao/qiandao': { who: 'user', run: ({ uid }) => say(`签到成功，获得${gainText(signIns.sign(uid))}`, null) },
      'qiandao/getPaihangList': {
        who: 'user',
        run(_call, body) {
          const rows = page(body, psize)
          return signIns.ranked(oneOf(body.type, signInRanks), rows).map((signer, index): SignInRankRow => {
            const { uid, streak, days, points } = signer
            // Points of the last sign-in, not the total, which is in totaljifen; both parts are 0
            // if there is none. The place goes on across pages: with an offset of 20 the first row
            // is number 21.
            const last = signIns.lastOf(signer)
            return {
              uid, nickname: accounts.get(uid).nickname, qd_jifen: last?.points ?? 0, qd_jljifen: last?.extra ?? 0, qd_num: streak, total_num: days,
              totaljifen: points, paiming: rows.offset + index + 1,
            }
          })
        },
      },
      'qiandao/getRewardList': { who: 'user', run: ({ uid }, body) => signIns.page(uid, page(body, psize)).map(rewardRow) },
      'qiandao/jlinfo': {
        who: 'user',
        run({ uid }) {
          const { points, coupons, vipDays } = signIns.signer(uid)
          return { zong: { jifentotal: points, quannum: coupons, vipdays: vipDays } }
        },
      },
      'studytime/init': { who: 'user', run: ({ uid }) => studyRewards.info(uid) },
      'studytime/exchange': { who: 'user', run: ({ uid }) => say(`兑换成功，获得 ${studyRewards.exchange(uid)} 积分`, null) },
    }),
  }
}

function gainText({ points, extra, coupon, vipDays }: SignIn): string {
  // Parts that are 0 drop out. With 5 points, 2 extra, no coupon and 3 days the text is " 7 积分、3
  // 天课程VIP"; the space in front parts it from the words before.
  return [` ${points + extra} 积分`, coupon && `${yuan(coupon)} 元代金券`, vipDays && `${vipDays} 天课程VIP`].filter(Boolean).join('、')
}

function rewardRow({ at, streak, points, extra, coupon, vipDays }: SignIn): SignInRewardRow {
  const reason = `连续签到 ${streak} 天`
  // The points include the extra ones, and the reason names these apart: 5 and 2 give 7, with 2
  // mentioned. Coupon and VIP fields are missing altogether when nothing was won, and their reason
  // stands both inside the object and beside it.
  return {
    qd_jifen: points + extra, jifenreason: extra ? `${reason}，含额外奖励 ${extra} 积分` : reason, qd_time: minuteText(at),
    ...(coupon && { quan: { amount: yuan(coupon), quanreason: reason }, quanreason: reason }),
    ...(vipDays && { vip: { days: vipDays, vipreason: reason }, vipreason: reason }),
  }
}

/*
 * Serves everything around commission: the rules, the balance, withdrawals, both logs, the invited
 * friends and the linked Alipay account. Building the operations also connects incoming payments
 * with `commission.share`, which fills the purse that withdrawals take from. A withdrawal starts
 * with a user's request and is settled later, which the payout company can report to the web
 * route. Purses and withdrawals count in fen, while clients see yuan, so each amount is converted
 * on its way in or out.
 */
import { record } from '@/core/json'
import { errnoNoWechat } from '@/core/protocol/errno'
import { cashWays, type CashWay } from '@/core/protocol/wallet'
import { closedName } from '../accounts/account'
import { atomically } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import { fen, yuan } from '../purse/money'
import type { Operations, Service } from '../service'
import { needed, oneOf, page, whole } from '../wire/input'
import { apiOps, say } from '../wire/registry'
import { json, notFound, readJson } from '../wire/web'
import { commissionShares } from './commission'
import { flowRow } from './flow-row'
import { levels } from './invitations'
import { withdrawalStates } from './withdrawals'

/**
 * Keep these ascending: the range below takes its ends from the first and the last.
 */
const amounts: readonly number[] = [10, 20, 50, 100]
const range = { low: amounts[0]!, max: amounts.at(-1)! }
/** Whose identity the money goes to. */
const providers: Readonly<Record<CashWay, string>> = { wechat: 'weixin', alipay: 'alipay' }
const wayNames: Readonly<Record<CashWay, string>> = { wechat: '提现到微信', alipay: '提现到支付宝' }
const longestNotice = 4096

/**
 * The texts take their percentages from the list that `Commission.share` pays by, so what is
 * promised and what is paid can't drift apart.
 */
const [first, second, third] = commissionShares
const shareRule =
  `<p>好友通过您的邀请链接打开应用并注册后，成为您的一级好友；他邀请的棋友是您的二级好友，再往下是三级好友。</p>` +
  `<p>好友充值或购买会员、课程时，您得到实付金额的 ${first}%（一级）、${second}%（二级）或 ${third}%（三级）作为佣金。用余额支付的部分不计佣金。</p>`
const cashRule =
  `<p>单笔可提现 ${range.low} 至 ${range.max} 元。申请提交后从可提现佣金中扣除，审核通过后打款到您关联的账户。</p>` +
  '<p>打款未成功时，金额退回可提现佣金，可在提现记录中查看。</p>'

export function commissionOperations(service: Service): Operations {
  const { accounts, attempts, commission, invitations, purchases, purse, withdrawals } = service
  // This happens while the operations are built, not upon a request, so build them once per
  // service. A payment of 33 yuan, 3300 fen, then brings 330, 99 and 33 fen to the three levels
  // above the payer.
  purchases.onMoney((money) => commission.share(money))

  const own = (uid: number): number => yuan(purse.balance(uid, 'commission'))

  return {
    api: apiOps({
      'commission/init': {
        who: 'user',
        run: ({ uid }) => ({ addtime: invitations.since(uid), nopay_commission: own(uid), rule: { description: shareRule } }),
      },
      'commission/getCashSetting': {
        who: 'user',
        run({ uid }) {
          const { nickname, avatar } = accounts.get(uid)
          // Only the WeChat link decides about `needAuth`; a missing Alipay link shows up when a
          // withdrawal is asked for.
          const isLinked = accounts.identityOf(uid, providers.wechat) !== ''
          return {
            cash_nums: [...amounts], needAuth: isLinked ? 0 : 1, ...(isLinked && { authMember: { nickname, avatar } }),
            nopay_commission: own(uid), cashrule: { description: cashRule }, low_max: range, cash_way: [...cashWays],
          }
        },
      },
      'commission/cash': {
        who: 'user',
        run({ uid }, body) {
          const way = oneOf(body.cash_way, cashWays)
          const amount = whole(body.cash_num)
          // Being within the range isn't enough: 30 is refused because it isn't on offer. This
          // comes before the attempt, so a wrong amount never reaches it.
          if (!amounts.includes(amount)) throw badRequest('请选择提现金额')
          // A repeated request with the same `attempt` gets the first answer again and withdraws
          // nothing more. A refusal thrown inside doesn't use the attempt up, so the user can link
          // his account and try again with the same one.
          const answer = attempts.once(uid, body.attempt, () => {
            // The account that the app names isn't asked: money goes to the user's own.
            if (!accounts.identityOf(uid, providers[way])) throw way === 'wechat' ? refuse('', errnoNoWechat) : refuse('请先绑定支付宝')
            // The amount was chosen in yuan; from here on it is fen, so 20 becomes 2000.
            withdrawals.ask(uid, { purse: 'commission', way, num: fen(amount) })
            return `已申请提现 ${amount} 元`
          })
          return say(answer, null)
        },
      },
      /** Titles are numbers here: people name them when they ask about something. */
      'commission/commissionlog': {
        who: 'user',
        run: ({ uid }, body) =>
          purse.income(uid, 'commission', page(body, 20)).map((flow) => {
            // The flow's own title would be lost to the number, so it moves in front of the
            // remark: title A and remark B give `A：B`. An empty part is dropped together with its
            // colon.
            const row = flowRow(flow)
            return { ...row, title: String(flow.id), remark: [row.title, row.remark].filter(Boolean).join('：') }
          }),
      },
      'commission/cashlog': {
        who: 'user',
        // Only withdrawals from the commission purse are listed. The number is negated because
        // money left: 2000 fen show as -20.
        run: ({ uid }, body) =>
          withdrawals.page(uid, ['commission'], page(body, 20)).map(({ way, status, num, at }) => (
            { title: wayNames[way], remark: withdrawalStates[status], num: -yuan(num), addtime: at }
          )),
      },
      'team/init': {
        who: 'user',
        run: ({ uid }) => ({
          total1: invitations.count(uid, 1), total2: invitations.count(uid, 2), total3: invitations.count(uid, 3), memberLevel: levels,
          description: [`<p>邀请棋友一起下棋，好友每次充值或购买，您都能得到最高 ${first}% 的佣金。</p>`], rule: shareRule,
        }),
      },
      'team/getList': {
        who: 'user',
        run({ uid }, body) {
          // `oneOf` lets just three words through, so the last character is surely 1, 2 or 3.
          const level = Number(oneOf(body.level, ['level1', 'level2', 'level3']).slice(-1))
          return invitations.page(uid, level, page(body, 20)).map(({ uid: friend, at }) => {
            const { nickname = closedName, avatar = '' } = accounts.find(friend) ?? {}
            // `total` counts the friend's own direct friends, not those of the asking user.
            return { uid: friend, nickname, avatar, addtime: at, commission: yuan(purse.broughtBy(uid, 'commission', friend)), total: invitations.count(friend, 1) }
          })
        },
      },
      'self/ali_get': {
        who: 'user',
        run({ uid }) {
          const account = accounts.identityOf(uid, providers.alipay)
          const { nickname, avatar } = accounts.get(uid)
          // At most the first 16 characters of the account go out. Without a link the answer is
          // null.
          return account ? { user_id: account.slice(0, 16), nick_name: nickname, avatar } : null
        },
      },
    }),
    web: {
      async '/payout/notice'(request) {
        if (request.method !== 'POST') return notFound()
        // No user is signed in here, so the size is limited while reading. `text` stays a string
        // because the signature was made over exactly these characters.
        const { text, sign } = record(await readJson(request, longestNotice))
        // What a notice changes is stored as a whole or not at all. If it is refused, the error
        // leaves here and the success below is never sent.
        atomically(service, () => withdrawals.hear({ text: needed(text, longestNotice), sign: needed(sign, 100) }))
        return json({ errno: 0, message: '', data: null })
      },
    },
  }
}

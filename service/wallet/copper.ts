import type { CopperGain } from '@/core/protocol/room'
import type { CopperInfo } from '@/core/protocol/wallet'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import type { Orders } from '../orders/orders'
import { fen } from '../purse/money'
import type { Purse } from '../purse/purse'

interface Parts {
  orders: Orders
  purse: Purse
}

const stepCoin = 2
/** Moves, tasks and videos together. */
const dayTotalCap = 200
const memberMultiple = 2
/** Coins for one of balance. */
const rate = 100
const tiers: readonly number[] = [1000, 500, 100]
/** Of balance. */
const exchangedPerDay = 10
export const cappedText = '今日铜钱已达上限'

const rule = [
  `评测对局中每走一步得 ${stepCoin} 文铜钱，AI会员双倍。完成每日任务还能再得铜钱。`,
  `走棋、任务和视频合计，每天最多得 ${dayTotalCap} 文，次日零点重新计算。`,
  `${rate} 文铜钱兑换 1 棋币，每天最多兑换 ${exchangedPerDay} 棋币，兑换后直接进入余额。`,
].map((line) => `<p>${line}</p>`).join('')

/** Copper coins: rated games bring them, up to a day's limit, and they become balance. */
export class Copper {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  info(uid: number): CopperInfo {
    const { adKey, adUnit } = this.core.settings
    return {
      exchange_enabled: 1, balance: this.parts.purse.balance(uid, 'copper'), today_gain: this.gainedToday(uid), day_total_cap: dayTotalCap,
      step_coin: stepCoin, vip_multiple: memberMultiple, exchange_rate: rate, exchange_tiers: [...tiers],
      exchange_day_used: this.exchangedToday(uid), exchange_day_limit: exchangedPerDay, rule, ad: { status: adKey && adUnit ? 1 : 0, adpid: adUnit },
    }
  }

  /** For so many moves of one's own in the game with that record. */
  earn(uid: number, moves: number, chessid: number): CopperGain {
    const multiple = this.parts.orders.membership(uid).ai ? memberMultiple : 1
    const gain = this.gain(uid, moves * stepCoin * multiple, '评测对局', chessid)
    return { gain, multiple, capped: this.leftToday(uid) > 0 ? 0 : 1 }
  }

  /** As many of these coins as the day's limit allows: answers how many that were. */
  gain(uid: number, coins: number, title: string, chessid?: number): number {
    const gain = Math.min(coins, this.leftToday(uid))
    if (gain > 0) this.parts.purse.add(uid, 'copper', gain, title, { chessid })
    return gain
  }

  leftToday(uid: number): number {
    return Math.max(0, dayTotalCap - this.gainedToday(uid))
  }

  /** Answers how much balance it brought. */
  exchange(uid: number, tier: number): number {
    const coins = tiers[tier]
    if (!coins) throw badRequest()
    const bought = coins / rate
    const left = exchangedPerDay - this.exchangedToday(uid)
    if (bought > left) throw refuse(left > 0 ? `今日还可兑换 ${left} 棋币` : '今日兑换已达上限')
    this.parts.purse.spend(uid, 'copper', coins, '兑换棋币')
    this.parts.purse.add(uid, 'balance', fen(bought), '铜钱兑换', { remark: `${coins} 文` })
    return bought
  }

  private gainedToday(uid: number): number {
    return this.parts.purse.gained(uid, 'copper', this.today())
  }

  /** Nothing else takes coins away. */
  private exchangedToday(uid: number): number {
    return this.parts.purse.spent(uid, 'copper', this.today()) / rate
  }

  private today(): number {
    return dayStart(seconds(this.core.clock))
  }
}

import type { CopperInfo } from '@/core/protocol/rows'
import type { CopperGain } from '@/core/protocol/room'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Orders } from '../orders/orders'
import type { Purse } from '../purse/purse'

interface Parts {
  orders: Orders
  purse: Purse
}

const stepCoin = 2
const dayTotalCap = 200
const memberMultiple = 2

/** Copper coins: every move of a rated game brings some, up to a day's limit. */
export class Copper {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  info(uid: number): CopperInfo {
    return {
      exchange_enabled: 0, balance: this.parts.purse.balance(uid, 'copper'), today_gain: this.gainedToday(uid), day_total_cap: dayTotalCap,
      step_coin: stepCoin, vip_multiple: memberMultiple, exchange_rate: 0, exchange_tiers: [], exchange_day_used: 0, exchange_day_limit: 0,
      rule: `评测对局中每走一步得 ${stepCoin} 文铜钱，AI会员双倍，每天最多 ${dayTotalCap} 文。`, ad: { status: 0, adpid: '' },
    }
  }

  /** For so many moves of one's own in the game with that record. */
  earn(uid: number, moves: number, chessid: number): CopperGain {
    const multiple = this.parts.orders.membership(uid).ai ? memberMultiple : 1
    const earned = moves * stepCoin * multiple
    const gain = Math.min(earned, Math.max(0, dayTotalCap - this.gainedToday(uid)))
    if (gain > 0) this.parts.purse.add(uid, 'copper', gain, '评测对局', { chessid })
    return { gain, multiple, capped: gain < earned ? 1 : 0 }
  }

  private gainedToday(uid: number): number {
    return this.parts.purse.gained(uid, 'copper', dayStart(seconds(this.core.clock)))
  }
}

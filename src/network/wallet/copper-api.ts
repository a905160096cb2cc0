import { numberOf, positive, record, records, textOf } from '@/core/json'
import { errnoCopperClosed } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { CopperInfo, CopperTask } from '@/core/protocol/wallet'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { copperFeatureOn } from '@/utils/feature-flags'

export interface CopperConfig {
  enabled: boolean
  /** There are no coins at present. */
  closed: boolean
  balance: number
  todayGain: number
  /** 0 for none. */
  dayTotalCap: number
  /** For each move of one's own in a rated game. */
  stepCoin: number
  /** Members earn so many times as much. */
  vipMultiple: number
  exchangeEnabled: boolean
  /** Coins for one of balance. */
  exchangeRate: number
  /** The amounts of coins that can be exchanged. */
  exchangeTiers: number[]
  /** Of balance, each day; a limit of 0 is none. */
  exchangeDayUsed: number
  exchangeDayLimit: number
  /** HTML. */
  rule: string
  /** 1: a video doubles what a game has brought. */
  ad: { status: number; adpid: string }
}

type Api = Pick<ApiClient, 'callApiAsUser'>

/** Never fails: without an answer there are no coins. */
export async function loadCopperInit(api: Api): Promise<CopperConfig> {
  const reply = copperFeatureOn ? await api.callApiAsUser('copper', 'init', {}).catch(() => null) : null
  const data = reply ? dataOf(reply) : {}
  const { status, adpid } = record<CopperInfo['ad']>(data.ad)
  const tiers: unknown[] = Array.isArray(data.exchange_tiers) ? data.exchange_tiers : []
  return {
    enabled: reply?.errno === 0,
    closed: !copperFeatureOn || reply?.errno === errnoCopperClosed,
    balance: numberOf(data.balance),
    todayGain: positive(data.today_gain),
    dayTotalCap: positive(data.day_total_cap),
    stepCoin: positive(data.step_coin),
    vipMultiple: numberOf(data.vip_multiple) || 1,
    exchangeEnabled: numberOf(data.exchange_enabled) === 1,
    exchangeRate: positive(data.exchange_rate),
    exchangeTiers: tiers.map(positive).filter((tier) => tier > 0),
    exchangeDayUsed: positive(data.exchange_day_used),
    exchangeDayLimit: positive(data.exchange_day_limit),
    rule: textOf(data.rule).trim(),
    ad: { status: numberOf(status), adpid: textOf(adpid).trim() },
  }
}

/** What coins can be earned with today; null without an answer. */
export async function loadCopperTasks(api: Api): Promise<Required<CopperTask>[] | null> {
  const reply = await api.callApiAsUser('copper', 'taskList', {}).catch(() => null)
  return reply && succeeded(reply) ? records<CopperTask>(dataOf(reply).tasks).map(readTask) : null
}

function readTask(row: Partial<Record<keyof CopperTask, unknown>>): Required<CopperTask> {
  const status = numberOf(row.status)
  return {
    key: textOf(row.key).trim(),
    type: row.type === 'video' ? 'video' : 'claim',
    title: textOf(row.title).trim(),
    reward: numberOf(row.reward),
    progress: numberOf(row.progress),
    total: numberOf(row.total),
    status: status === 1 || status === 2 ? status : 0,
    remainTimes: numberOf(row.remainTimes),
    waitSeconds: numberOf(row.waitSeconds),
  }
}

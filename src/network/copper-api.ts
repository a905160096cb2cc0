import { numberOf, positive, record, textOf } from '@/core/json'
import { errnoCopperClosed } from '@/core/protocol/errno'
import type { CopperInfo } from '@/core/protocol/rows'
import { copperFeatureOn } from '@/utils/feature-flags'
import type { ApiClient } from './api-client'
import { dataOf } from './api-reply'

export interface CopperConfig {
  enabled: boolean
  /** There are no coins at present. */
  closed: boolean
  todayGain: number
  /** 0 for none. */
  dayTotalCap: number
  /** For each move of one's own in a rated game. */
  stepCoin: number
  /** 1: a video doubles what a game has brought. */
  ad: { status: number; adpid: string }
}

/** Never fails: without an answer there are no coins. */
export async function loadCopperInit(api: Pick<ApiClient, 'callApiAsUser'>): Promise<CopperConfig> {
  const reply = copperFeatureOn ? await api.callApiAsUser('copper', 'init', {}).catch(() => null) : null
  const { today_gain, day_total_cap, step_coin, ad } = reply ? dataOf(reply) : {}
  const { status, adpid } = record<CopperInfo['ad']>(ad)
  return {
    enabled: reply?.errno === 0,
    closed: !copperFeatureOn || reply?.errno === errnoCopperClosed,
    todayGain: positive(today_gain),
    dayTotalCap: positive(day_total_cap),
    stepCoin: positive(step_coin),
    ad: { status: numberOf(status), adpid: textOf(adpid).trim() },
  }
}

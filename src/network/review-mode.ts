/*
 * Asks the service for a flag, keeps it in reactive state shared by the module, and answers from
 * it whether info is hidden.
 */
import { reactive } from 'vue'
import { succeeded } from '@/core/protocol/result'
import { device } from '@/kit/device'
import type { ApiClient } from './api/api-client'
import { getRuntimeConfig } from './connection/runtime-config'
import { resolveMarketType } from './connection/stored-config'

/** While a store reviews this version, some entries are hidden. */
const reviewFlags = reactive({ hideInfo: false })

export async function fetchReviewMode(api: Pick<ApiClient, 'callApi'>): Promise<void> {
  const { osystem, appVersion } = getRuntimeConfig()
  const version = device.appVersion || appVersion
  const params = device.runtime === 'app' ? { marketType: resolveMarketType(osystem), version } : {}
  const reply = await api.callApi('common', 'getShenhe', params).catch(() => null)
  // A failed or refused call leaves the flag as it was, false at first.
  if (reply && succeeded(reply)) reviewFlags.hideInfo = Number(reply.data) === 1
}

export function isInfoHidden(): boolean {
  // On the "ios" market the answer is false, whatever the flag says.
  return reviewFlags.hideInfo && resolveMarketType(getRuntimeConfig().osystem) !== 'ios'
}

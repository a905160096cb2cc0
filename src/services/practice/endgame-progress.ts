import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { clampPassed } from '@/rules/endings/endgame-series'
import { currentUid } from '@/utils/stored'
import { accountRecord } from './account-record'
import { applyStoredSeriesNames, keepSeriesNames } from './endgame-names'

type Api = Pick<ApiClient, 'callApiAsUser'>

export interface SyncedProgress {
  passed: number
  /** The service has not answered; nobody keeps a visitor's. */
  fromCache: boolean
}

const kept = accountRecord('__velk_endgameProgress__', ({ passed }) => ({ passed: clampPassed(passed) }))
const mostReports = 20

/** The levels of the endgame challenge that the user has passed, as this device knows it. */
export function storedPassedForUser(): number {
  return kept.read().passed
}

export function storeEndgameProgress(passed: number): void {
  kept.write({ passed: clampPassed(passed) })
}

/** Tells the service what it doesn't know yet, and learns what other devices have told it. Never fails. */
export async function syncEndgameProgress(api: Api): Promise<SyncedProgress> {
  applyStoredSeriesNames()
  const uid = currentUid()
  if (!uid) return { passed: storedPassedForUser(), fromCache: false }
  const reply = await api.callApiAsUser('chess', 'endgame_progress', {}).catch(() => null)
  if (!reply || !succeeded(reply) || uid !== currentUid()) return { passed: storedPassedForUser(), fromCache: true }
  const { passed, series } = dataOf(reply)
  const reached = await pushLocalLead(api, clampPassed(passed))
  // Another account's count is none of this one's business.
  if (uid !== currentUid()) return { passed: storedPassedForUser(), fromCache: true }
  storeEndgameProgress(reached)
  keepSeriesNames(series)
  return { passed: reached, fromCache: false }
}

/** Answers the count that holds then: the device's, unless the service refuses what lies beyond its own. */
async function pushLocalLead(api: Api, known: number): Promise<number> {
  let reached = known
  const limit = Math.min(storedPassedForUser(), known + mostReports)
  while (reached < limit) {
    const answer = await reportEndgamePass(api, reached + 1)
    if (answer === null) break
    if (answer <= reached) return reached
    reached = answer
  }
  return Math.max(reached, storedPassedForUser())
}

/** Answers the service's count; null when it has not taken the level. */
export async function reportEndgamePass(api: Api, number: number): Promise<number | null> {
  const uid = currentUid()
  const reply = await api.callApiAsUser('chess', 'endgame_pass', { num: number }).catch(() => null)
  if (!reply || !succeeded(reply) || uid !== currentUid()) return null
  const passed = clampPassed(dataOf(reply).passed)
  storeEndgameProgress(Math.max(passed, storedPassedForUser()))
  return passed
}

import type { RatedKind } from '@/network/talk/evaluation-api'
import { navigatePage } from '@/utils/navigation'
import { trackEvent } from '@/utils/usage/track'
import { usageEventEvaluateEntryClick } from '@/utils/usage/usage-events'

/** Leads to where a membership or a player is rated. */
export function writeEvaluation(kind: RatedKind, id: string | number): void {
  trackEvent(usageEventEvaluateEntryClick, { source: kind, target_id: String(id) })
  void navigatePage(`/pages/lesson/evaluate?kind=${kind}&id=${encodeURIComponent(id)}`)
}

/*
 * Loads a player's figures and keeps them together with the text of the last failure. Both
 * requests wait for the socket first; load reports its failures through that text, while
 * checkProgress stays silent about its own.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { numberOf } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import type { GuideStatistics } from '@/core/protocol/trees'
import { toast } from '@/kit/dialogs'
import { dataOf } from '@/network/api/api-reply'
import { normalizeGuideStatistics } from '@/network/practice/tutor-rows'
import { treeService } from '@/page-services'
import { ensureSocketConnected } from '@/wiring'
import type { TutorSource } from './tutor'

export type Statistics = ReturnType<typeof useStatistics>

/** What his games say about a player, in figures. */
export function useStatistics(source: TutorSource) {
  const known = shallowRef<GuideStatistics | null>(null)
  const failure = ref('')

  async function load(): Promise<void> {
    const { cateType, infoUid } = source
    // For this source nothing is requested, so the figures stay unknown and no failure is set.
    if (cateType === 'players') return
    failure.value = ''
    try {
      await ensureSocketConnected()
      const reply = await treeService.getUserStatistics({ infoUid, op: 'init', type: cateType })
      // A refused reply sets only the failure; figures from an earlier load stay in place.
      if (succeeded(reply)) known.value = normalizeGuideStatistics(reply.data)
      else failure.value = reply.message || '统计加载失败'
    } catch {
      failure.value = '统计加载失败，请检查网络后重试'
    }
  }

  /** Says why the figures of a new player aren't worth much yet. */
  async function checkProgress(): Promise<void> {
    try {
      await ensureSocketConnected()
      const progress = dataOf(await treeService.getProgress({ infoUid: source.infoUid }))
      const [total, success, enough] = [progress.total, progress.success, progress.yuzhi].map(numberOf)
      // The total is tested first to avoid dividing by zero. With total 200, success 50 and yuzhi
      // 40, 0.25 is within 0.4 and the toast says 25%; with success 100 nothing is shown.
      if (total > 0 && success / total <= enough / 100) toast(`棋力评测进行中 ${Math.floor((success / total) * 100)}%`)
    } catch {
      // Nobody has asked for it.
    }
  }

  return proxyRefs({
    isKnown: computed(() => known.value !== null),
    /** Nothing but -1 until they are known. */
    figures: computed(() => known.value ?? normalizeGuideStatistics(null)),
    failure,
    load,
    checkProgress,
  })
}

import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { pushAnalyseData } from '@/core/protocol/routes'
import { onPage } from '@/kit/pages'
import { situationChart } from '@/rules/analysis/situation-chart'
import { numberOr } from '@/rules/value'
import { offerAiVip } from '@/services/membership/offer-ai-vip'
import { gateRoomChartAnalyse } from '@/services/membership/purchase-gate'
import { aiMemberProductName } from '@/utils/product'
import { aiMembership, socketClient } from '@/wiring'
import type { RoomClocks } from '../clock/clocks'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'

export type RoomSituation = ReturnType<typeof useRoomSituation>

const freeOpenings = 3

/** How the engine sees the running game, move by move. The service counts on while nobody looks. */
export function useRoomSituation(game: RoomGame, { table, clocks }: { table: RoomTable; clocks: RoomClocks }) {
  const showAnalyse = ref(false)
  const isMember = computed(() => aiMembership.isMember === true)
  const freeLeft = ref(freeOpenings)
  /** Whoever closes it and opens it again pays once for a position. */
  let paidFor = ''
  const scores = shallowRef<readonly (number | null)[]>([])
  /** Picked on the chart; null follows the game. */
  const chartViewStep = ref<number | null>(null)
  const isRunning = computed(() => table.roomPhase === 'playing' || table.roomPhase === 'watching')

  watch(() => (isRunning.value ? game.state.playData?.scores : null), (told) => {
    const next = (told ?? []).map((score) => numberOr(score, null))
    if (next.length !== scores.value.length) chartViewStep.value = null
    scores.value = next
  }, { immediate: true })

  onScopeDispose(socketClient.on(pushAnalyseData, ({ data }) => {
    const [step, score] = [numberOr(data?.movesIndex, -1), numberOr(data?.score, null)]
    // A score is at most one move ahead of the game.
    if (!isRunning.value || !Number.isInteger(step) || step < 0 || step > table.movesIndex + 1 || score === null) return
    const next = Array.from({ length: Math.max(scores.value.length, step + 1) }, (_, index) => scores.value[index] ?? null)
    next[step] = score
    scores.value = next
  }))

  watch(isRunning, (running) => {
    if (!running && !table.isSpectator) close()
  })

  // It stands elsewhere for whoever sits down or gets up.
  watch(() => table.isSpectator, close)

  // A membership that was bought from here counts at once.
  onPage({ onShow: () => void (!isMember.value && aiMembership.hasMemberVipLevel()) })

  function close(): void {
    showAnalyse.value = false
    chartViewStep.value = null
  }

  return proxyRefs({
    showAnalyse,
    scores,
    /** The place that was picked on the chart; null follows the game. */
    viewStep: chartViewStep,
    follow: () => void (chartViewStep.value = null),
    /** For whoever watches it is free. */
    open: () => void (showAnalyse.value = true),
    /** For the badge of the button: a member needs none. */
    analyseBadge: computed(() => (isMember.value ? 0 : freeLeft.value)),
    /** Between two games nothing is analysed. */
    chart: computed(() => (isRunning.value ? situationChart(scores.value, chartViewStep.value ?? table.movesIndex) : null)),
    close,
    async onToolChart(): Promise<void> {
      if (showAnalyse.value) return close()
      const isNew = !isMember.value && paidFor !== game.position
      const membership = isNew && freeLeft.value <= 0 ? await aiMembership.know() : null
      // Nothing stands over the end of a game.
      if (!isRunning.value || clocks.isTimeUp) return
      if (isNew) {
        const offer = `免费分析次数已用完，开通${aiMemberProductName}后无限使用`
        if (freeLeft.value <= 0 && !offerAiVip(membership, offer, gateRoomChartAnalyse)) return
        if (!isMember.value) freeLeft.value--
        paidFor = game.position
      }
      showAnalyse.value = true
    },
    /** The board stays with the game. */
    pick(step: number): void {
      const last = scores.value.length - 1
      if (last > 0) chartViewStep.value = step >= last ? null : Math.max(0, step)
    },
  })
}

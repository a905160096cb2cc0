import { computed, proxyRefs, ref, watch } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { useStepAnalysis } from '@/components/play/step-analysis'
import { sessionState } from '@/utils/session'
import type { FreeUses } from './free-uses'

export type AiAnalysis = ReturnType<typeof useAiAnalysis>

/** The engine's view of the game: a bar and a chart while they are wanted, the best moves at any time. */
export function useAiAnalysis(game: AiGame, uses: FreeUses) {
  const engine = useStepAnalysis(game)
  const shown = ref(false)
  /** Whoever closes it and opens it again pays once for a position. */
  let paidFor = ''
  const hasScores = computed(() => engine.view.situationRawScores.some((score) => score !== null))

  watch(() => game.state.position.side === game.state.userSide, (own) => own || close())
  watch(() => shown.value && hasScores.value, (isSeen) => {
    if (!isSeen || paidFor === game.position) return
    paidFor = game.position
    uses.count('analyse')
  })

  /** While nobody looks the picture stays as it is. */
  const chart = computed((before: ReturnType<typeof engine.chart> | undefined) =>
    before && !shown.value ? before : engine.chart(game.state.movesIndex))

  /** False when it wasn't open. */
  function close(): boolean {
    const wasShown = shown.value
    shown.value = false
    engine.exitChartView()
    return wasShown
  }

  return proxyRefs({
    shown,
    close,
    view: engine.view,
    chart,
    scoreLabel: computed(() => engine.analyseScoreLabel),
    fill: computed(() => engine.analyseFillPct),
    /** Why the chart is empty. */
    notice: computed(() => {
      if (hasScores.value) return ''
      return sessionState.connected ? '正在分析…' : '网络未连接，联网后自动分析'
    }),
    toggle(): void {
      if (shown.value) close()
      else shown.value = paidFor === game.position || uses.allows('analyse')
    },
    pick: (step: number) => void engine.pickChartStep(step),
  })
}

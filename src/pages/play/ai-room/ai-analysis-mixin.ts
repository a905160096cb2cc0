/*
 * Connects the engine's analysis to the AI room page. Opening creates the analysis and a chart
 * writer for one game; each report from the analysis then refreshes the hint and, while the chart
 * is shown, redraws it. Showing or hiding goes through one flag, whose watcher resizes the board
 * and draws a chart that has just appeared. Both objects are released when the page unloads.
 */
import { markRaw } from 'vue'
import { createStepAnalyser } from '@/board/ai-game-objects'
import { createChartCmdMirror, type ChartCmdMirror } from '@/charts/command-writer'
import { pageMixin } from '@/kit/pages'
import type { AiGameController } from '@/services/ai/ai-game-controller'
import { AiRoomAnalysis } from '@/services/ai/ai-room-analysis'
import { idleChart, type ChartCommand, type ChartHit } from '@/charts/command'
import type { ChartContext } from '@/charts/eval-context'
import type { AiRoomPage } from './ai-room-page'

/** The engine's view of the game: a bar and a chart while they are wanted, the hint at any time. */
export interface AiAnalysisView {
  analysis: AiRoomAnalysis | null
  showAnalyse: boolean
  chartCmd: ChartCommand<ChartContext>
  chart: ChartCmdMirror<ChartContext> | null
  readonly aiTipsStep: string[]
  openAnalysis(game: AiGameController): void
  resetAnalysis(): void
  toggleAnalyse(): void
  onChartHit(hit: ChartHit): void
  /** `anew` for a chart that has just appeared. */
  pushChart(anew?: boolean): void
}

export const aiAnalysisMixin = pageMixin<AiRoomPage, AiAnalysisView>({
  // Both objects are null until a game is opened, so the code below has to allow for their
  // absence.
  data: () => ({ analysis: null, showAnalyse: false, chartCmd: idleChart, chart: null }),

  computed: {
    aiTipsStep() {
      return this.analysis?.view.aiTipsStep ?? []
    },
  },

  watch: {
    showAnalyse: {
      handler(shown) {
        this.recomputeBoardSize()
        if (shown) this.pushChart(true)
      },
      flush: 'post',
    },
  },

  onUnload() {
    // The page may be left before any game was opened.
    this.analysis?.dispose()
    this.chart?.destroy()
  },

  methods: {
    openAnalysis(game) {
      // Marked raw so that Vue doesn't wrap these objects in reactive proxies.
      this.chart = markRaw(createChartCmdMirror(this, { cmdField: 'chartCmd' }))
      this.analysis = markRaw(new AiRoomAnalysis({
        game,
        createAnalyser: createStepAnalyser,
        // The hint is refreshed on every report, as it works without the chart; the push below
        // returns at once while the chart is hidden.
        onReport: () => {
          this.refreshHint()
          this.pushChart()
        },
      }))
    },

    resetAnalysis() {
      this.analysis?.resetAnalyse()
      // A fresh start also gives back the free uses, which the dock counts.
      this.resetFreeUses()
      this.pushChart(true)
    },

    toggleAnalyse() {
      this.showAnalyse = !this.showAnalyse
      // Only closing leaves the chart view here; the first draw after opening is left to the
      // watcher.
      if (!this.showAnalyse) this.analysis?.exitChartView()
    },

    onChartHit({ xIndex }) {
      // Redraws only when the analysis accepts the tapped step.
      if (this.showAnalyse && this.analysis?.pickChartStep(xIndex)) this.pushChart()
    },

    pushChart(anew = false) {
      // Every push passes here, so callers needn't check whether the chart is shown or a game is
      // open.
      if (!this.showAnalyse || !this.analysis) return
      // A new chart is resized first and drawn without merging in earlier options; later reports
      // only update it.
      this.chart?.pushSetOption({ chartCtx: this.analysis.chart(), resizeFirst: anew }, { forceNotMerge: anew })
    },
  },
})

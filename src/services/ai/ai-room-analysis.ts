import { reactive } from 'vue'
import { logScaleScore, scoreValueText, scoreVerdictText } from '@/rules/analysis/score-text'
import { situationChart } from '@/rules/analysis/situation-chart'
import { isLive } from './ai-game'
import type { AiGameController } from './ai-game-controller'
import type { StepAnalyser, StepReport } from './step-analyser'

type Analyser = Pick<StepAnalyser, 'analyseAt' | 'reset' | 'rewindTo' | 'dispose'>

interface AiRoomAnalysisOptions {
  game: Pick<AiGameController, 'getState' | 'getStart'>
  createAnalyser(onStep: (report: StepReport) => void): Analyser
}

/** What the engine finds of the game that is being played: the score bar, the hint and the chart show it. */
export class AiRoomAnalysis {
  readonly view = reactive({
    /** The score after each ply as red sees it, null where none is known. */
    situationRawScores: [] as (number | null)[],
    currentScore: null as number | null,
    currentDepth: 0,
    /** The best moves from the present position, the user's first. */
    aiTipsStep: [] as string[],
    /** The step picked on the chart; -1 follows the game. */
    chartViewStep: -1,
  })

  private readonly options: AiRoomAnalysisOptions
  private readonly analyser: Analyser
  private lastAnalysedIdx = -1

  constructor(options: AiRoomAnalysisOptions) {
    this.options = options
    this.analyser = options.createAnalyser((report) => this.onAnalyseStep(report))
  }

  dispose(): void {
    this.analyser.dispose()
  }

  /** After every change of the game. Only positions in which the user is to move are asked for; the others follow. */
  seedAnalyse(): void {
    const { game } = this.options
    const state = game.getState()
    const { moves, movesIndex } = state
    if (!isLive(state) || state.thinking || state.position.side !== state.userSide || movesIndex === this.lastAnalysedIdx) return
    this.lastAnalysedIdx = movesIndex
    // What was found of the position before would be a wrong hint now.
    Object.assign(this.view, { currentScore: this.view.situationRawScores[movesIndex] ?? null, currentDepth: 0, aiTipsStep: [] })
    this.analyser.analyseAt(game.getStart(), moves, movesIndex)
  }

  /** After a board reset other than an undo. */
  resetAnalyse(): void {
    this.analyser.reset()
    this.restart([])
  }

  /** After an undo: what is known of the plies that are left stays. */
  truncateAnalyse(): void {
    const { movesIndex } = this.options.game.getState()
    this.analyser.rewindTo(movesIndex)
    this.restart(this.view.situationRawScores.slice(0, movesIndex + 1))
  }

  /** The connection is back: the analyser may have given the present position up. */
  resumeAnalyse(): void {
    if (this.view.aiTipsStep.length === 0) this.truncateAnalyse()
  }

  private restart(scores: (number | null)[]): void {
    Object.assign(this.view, { situationRawScores: scores, chartViewStep: -1 })
    this.lastAnalysedIdx = -1
    this.seedAnalyse()
  }

  private onAnalyseStep({ idx, score, depth, tipsStep }: StepReport): void {
    const { view } = this
    const { movesIndex } = this.options.game.getState()
    if (idx > movesIndex) return
    if (score !== null) {
      const known = view.situationRawScores
      const length = Math.max(known.length, idx + 1)
      view.situationRawScores = Array.from({ length }, (_, ply) => (ply === idx ? score : (known[ply] ?? null)))
    }
    if (idx === movesIndex) {
      if (score !== null) view.currentScore = score
      if (depth > 0) view.currentDepth = depth
      view.aiTipsStep = tipsStep
    }
  }

  get analyseScoreLabel(): string {
    const { currentScore } = this.view
    return currentScore === null ? '分析中…' : `${scoreVerdictText(currentScore)} ${scoreValueText(currentScore)}`
  }

  /** Red's part of the score bar, in percent. */
  get analyseFillPct(): number {
    const share = 50 + (50 * logScaleScore(this.view.currentScore)) / logScaleScore(30_000)
    return Math.max(0, Math.min(share, 100))
  }

  /** What the chart draws after so many plies. */
  chart(movesIndex: number) {
    const { situationRawScores, chartViewStep } = this.view
    return situationChart(situationRawScores, chartViewStep >= 0 ? chartViewStep : movesIndex)
  }

  /** A tap on the chart moves its marker. */
  pickChartStep(xIndex: number): void {
    const last = this.view.situationRawScores.length - 1
    const step = Math.min(Math.trunc(xIndex), last)
    if (step >= 0) this.view.chartViewStep = step === last ? -1 : step
  }

  /** The marker follows the game again. */
  exitChartView(): void {
    this.view.chartViewStep = -1
  }
}

import type { Clock } from '@/core/clock'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { gradeMove, type MoveGrade } from '@/rules/analysis/move-grade'
import { hasLegalMove, isSideInCheck, mayPlay } from '@/rules/legality'
import { formatIccsMove, toDigitMove, type MovePoints } from '@/rules/move-text'
import { positionAfter, startPosition, type Position } from '@/rules/position'
import type { StepAnalyser, StepReport } from '@/services/ai/step-analyser'

/** The user may move only while it is `ready`: before that nobody could judge him. */
type DrillPhase = 'idle' | 'loading' | 'ready' | 'probing' | 'done' | 'error'

export interface DrillState {
  phase: DrillPhase
  /** In which a move is looked for. */
  question: Position
  /** The user's move in coordinates, "" before it. */
  userMove: string
  /** How the other side answers a move that wasn't the best. */
  reply: string
  /** The engine's move, "" while it is unknown. */
  bestStep: string
  grade: MoveGrade | null
  /** It left the other side without a move. */
  terminal: '' | '绝杀' | '困毙'
  answerShown: boolean
  passed: boolean
}

interface MistakeDrillOptions {
  clock: Clock
  createAnalyser(onStep: (report: StepReport) => void): Pick<StepAnalyser, 'analyseAt' | 'reset' | 'dispose'>
}

const patienceMs = 15_000
const unanswered = { userMove: '', reply: '', grade: null, terminal: '', answerShown: false, passed: false } as const

/** A position in which one move is looked for: the engine looks at it first, then at what the user has played. */
export class MistakeDrillController {
  private readonly options: MistakeDrillOptions
  private readonly events = new EventEmitter<{ state: DrillState }>()
  private readonly analyser: ReturnType<MistakeDrillOptions['createAnalyser']>
  private baseScore: number | null = null
  private stopWaiting = () => {}
  private state: DrillState = { phase: 'idle', question: startPosition, bestStep: '', ...unanswered }

  constructor(options: MistakeDrillOptions) {
    this.options = options
    this.analyser = options.createAnalyser((report) => this.onAnalyseStep(report))
  }

  getState(): DrillState {
    return this.state
  }

  onStateChange(handler: Handler<DrillState>): () => void {
    return this.events.on('state', handler)
  }

  start(question: Position): void {
    this.update({ question, ...unanswered })
    this.analyseRoot()
  }

  /** False for what can't be played now. */
  userMove(move: MovePoints): boolean {
    const { phase, question } = this.state
    if (phase !== 'ready' || !mayPlay(question, move)) return false
    this.update({ userMove: formatIccsMove(move.from, move.to) })
    const after = positionAfter(question, move)
    if (!hasLegalMove(after)) this.update({ terminal: isSideInCheck(after.board, after.side) ? '绝杀' : '困毙' })
    // What is best or ends the game needs no second look.
    if (this.isCorrect()) this.finish(null)
    else this.probe()
    return true
  }

  /** Judges the move again that nobody could judge, else puts the question anew. */
  retry(): void {
    const { phase, userMove, bestStep } = this.state
    const isKnown = bestStep !== '' && this.baseScore !== null
    if (phase === 'error' && userMove && isKnown) return this.probe()
    this.stopWaiting()
    this.update(unanswered)
    if (isKnown) this.update({ phase: 'ready' })
    else this.analyseRoot()
  }

  /** Whoever has seen it doesn't pass. */
  showAnswer(): void {
    if (this.state.bestStep) this.update({ answerShown: true, passed: false })
  }

  destroy(): void {
    this.stopWaiting()
    this.analyser.dispose()
    this.events.off()
  }

  private analyseRoot(): void {
    this.baseScore = null
    this.update({ bestStep: '' })
    this.ask('loading', [])
  }

  private probe(): void {
    this.ask('probing', [this.state.userMove])
  }

  private ask(phase: 'loading' | 'probing', moves: string[]): void {
    this.update({ phase })
    this.analyser.reset()
    this.analyser.analyseAt(this.state.question, moves, moves.length)
    this.stopWaiting()
    this.stopWaiting = this.options.clock.after(patienceMs, () => this.update({ phase: 'error' }))
  }

  private onAnalyseStep({ idx, score, tipsStep: [best] }: StepReport): void {
    const { phase } = this.state
    if (idx === 1 && phase === 'probing' && score !== null) {
      this.update({ reply: best ?? '' })
      return this.finish(score)
    }
    if (idx !== 0 || (phase !== 'loading' && phase !== 'ready')) return
    this.baseScore = score ?? this.baseScore
    if (best) this.update({ bestStep: best })
    if (phase !== 'loading' || !this.state.bestStep || this.baseScore === null) return
    this.stopWaiting()
    this.update({ phase: 'ready' })
  }

  private isCorrect(): boolean {
    const { userMove, bestStep, terminal } = this.state
    return terminal !== '' || toDigitMove(userMove) === toDigitMove(bestStep)
  }

  /** Takes the score after the user's move. */
  private finish(score: number | null): void {
    this.stopWaiting()
    const { answerShown, question } = this.state
    const isCorrect = this.isCorrect()
    const grade = gradeMove({ lastScore: this.baseScore, nodeScore: score, mover: question.side, isCorrect, isKjk: false })
    this.update({ phase: 'done', grade, passed: !answerShown && (isCorrect || grade?.grade === '优') })
  }

  private update(change: Partial<DrillState>): void {
    this.state = { ...this.state, ...change }
    this.events.emit('state', this.state)
  }
}

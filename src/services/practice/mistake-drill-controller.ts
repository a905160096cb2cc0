import type { Clock } from '@/core/clock'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { gradeMove, type MoveGrade } from '@/rules/analysis/move-grade'
import { otherSide, pieceSide, type Side } from '@/rules/board'
import { boardPartOf, parseFenBoard, sideLetter } from '@/rules/fen'
import { hasLegalMove, isSideInCheck, legalTargets } from '@/rules/legality'
import { formatIccsMove, toDigitMove } from '@/rules/move-text'
import type { BoardPoint } from '@/rules/point'
import { applyStepToFen, type OffSign } from '@/rules/tree/path-fens'
import type { StepAnalyser, StepReport } from '@/services/ai/step-analyser'

/** The user may move only while it is `ready`: before that nobody could judge him. */
type DrillPhase = 'idle' | 'loading' | 'ready' | 'probing' | 'done' | 'error'

export interface DrillState {
  phase: DrillPhase
  /** Whose move is looked for. */
  side: Side
  /** The question, with its side to move. */
  rootFen: string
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
  private state: DrillState = { phase: 'idle', side: 'red', rootFen: '', bestStep: '', ...unanswered }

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

  /** The side decides who is to move, whatever the position says. */
  start(position: string, side: Side): void {
    this.update({ side, rootFen: `${boardPartOf(position.trim())} ${sideLetter(side)}`, ...unanswered })
    this.analyseRoot()
  }

  /** False for what can't be played now. */
  userMove(from: BoardPoint, to: BoardPoint): boolean {
    const { phase, side, rootFen } = this.state
    const board = parseFenBoard(rootFen)
    const isLegal = pieceSide(board[from.y]?.[from.x]) === side && legalTargets(board, from).some(({ x, y }) => x === to.x && y === to.y)
    if (phase !== 'ready' || !isLegal) return false
    this.update({ userMove: formatIccsMove(from, to) })
    const after = parseFenBoard(applyStepToFen(rootFen, this.state.userMove))
    const other = otherSide(side)
    if (!hasLegalMove({ board: after, side: other })) this.update({ terminal: isSideInCheck(after, other) ? '绝杀' : '困毙' })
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

  private get offSign(): OffSign {
    return this.state.side === 'black' ? 1 : 0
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
    this.analyser.analyseAt(this.state.rootFen, moves, moves.length, this.offSign)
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
    const { answerShown } = this.state
    const isCorrect = this.isCorrect()
    const grade = gradeMove({ lastScore: this.baseScore, nodeScore: score, nodeIndex: 1, offSign: this.offSign, isCorrect, isKjk: false })
    this.update({ phase: 'done', grade, passed: !answerShown && (isCorrect || grade?.grade === '优') })
  }

  private update(change: Partial<DrillState>): void {
    this.state = { ...this.state, ...change }
    this.events.emit('state', this.state)
  }
}

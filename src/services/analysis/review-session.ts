import type { Clock } from '@/core/clock'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { Newest, withLimit } from '@/core/late'
import { libraryKinds, type AnalysisRequest } from '@/core/protocol/engine'
import { succeeded } from '@/core/protocol/result'
import type { EngineService } from '@/network/play/engine-service'
import type { RecordService } from '@/network/records/record-service'
import {
  analysisReplySource, engineReplyScore, isReplyForInstance, replyCurrentId, replySeqNo, unwrapAnalysisReply,
} from '@/rules/analysis/analysis-reply'
import { buildAnalysisRequest, type AnalysisInputs } from '@/rules/analysis/analysis-request'
import { mergeEngineResult } from '@/rules/analysis/engine-line'
import { newReviewInstanceId } from '@/rules/analysis/instance-id'
import { compareMoveAt, type MoveCompare } from '@/rules/analysis/move-compare'
import { gradeMove, type MoveGrade } from '@/rules/analysis/move-grade'
import { buildRetryLists, type RetryItem, type RetryLists } from '@/rules/analysis/retry-item'
import { buildReviewReport, type ReviewReport } from '@/rules/analysis/review-report'
import { orientScore, scoreAfterBest } from '@/rules/analysis/score-text'
import { mayPlay } from '@/rules/legality'
import { parseMoveCoords, toDigitMove } from '@/rules/move-text'
import { positionAfter } from '@/rules/position'
import { subtreeIds } from '@/rules/tree/branches'
import type { MoveTreeController } from '@/rules/tree/move-tree-controller'
import { movesOf, type TreeNode } from '@/rules/tree/tree-node'
import type { ReportHandoff } from '@/utils/handoff'
import { untilThere } from '@/utils/until-there'
import { keepReview, restoreReview } from './review-cache'
import { buildReviewInput, localReviewInput, type ReviewedGame, type ReviewInput } from './review-input'

export interface ReviewState {
  /** A run is going on. */
  analysing: boolean
  /** A run has come to its end: there is a report. */
  done: boolean
  /** Positions of the current or the last run. */
  progressDone: number
  progressTotal: number
  /** Those that have no score after it. */
  failedCount: number
}

export interface ReviewEvents {
  /** Comes for new scores, too. */
  state: ReviewState
  /** A run has come to its end; comes after its state. */
  done: { failedCount: number }
  /** Something to tell the user. */
  notice: { message: string }
}

export interface ReviewSessionOptions {
  /** Gets the reviewed game; whoever browses it does it there. While a run goes on it shows what is analysed. */
  tree: MoveTreeController
  clock: Clock
  game: Pick<EngineService, 'getData' | 'stopHighData' | 'onAnalyseAnalyseData'>
  records: Pick<RecordService, 'getAnalyse'>
  ensureConnected(): Promise<void>
}

/** A position that is asked about, with the line that leads to it. */
type Question = Pick<AnalysisInputs, 'positions' | 'moveLines' | 'idx' | 'chessid'> & { nodeId?: number }

/** A score as red sees it, or why there is none. */
type Answer = number | 'failed' | 'unreachable'

const replyMs = 12_000
const mostTries = 2
/** A tree with variations and more positions than that is analysed on its main line only. */
const mostPositions = 300

/**
 * Has every position of a finished game scored, one after another, and tells what went wrong in it. What is known stays on
 * the device with records that the service has too.
 */
export class ReviewSession {
  readonly tree: MoveTreeController
  readonly events = new EventEmitter<ReviewEvents>()
  private readonly options: ReviewSessionOptions
  private readonly instanceId = newReviewInstanceId()
  private readonly runs = new Newest()
  private readonly stopHearing: () => void
  /** Who waits for an answer, by the number of the question. */
  private readonly waiting = new Map<number, (answer: Answer) => void>()
  private readonly left = new AbortController()
  private seq = 0
  private state: ReviewState = { analysing: false, done: false, progressDone: 0, progressTotal: 0, failedCount: 0 }
  /** 0 for a game that only this device has. */
  private chessid = 0
  private game: ReviewedGame | null = null
  private analyseParam: unknown
  private mainLineOnly = false
  private report: ReviewReport | null = null
  private retryLists: RetryLists = { red: [], black: [] }

  constructor(options: ReviewSessionOptions) {
    this.options = options
    this.tree = options.tree
    this.stopHearing = options.game.onAnalyseAnalyseData((push) => this.onPush(push))
  }

  getState(): ReviewState {
    return this.state
  }

  /** Null until it is loaded. */
  getGame(): ReviewedGame | null {
    return this.game
  }

  /** Whether the variations stay without scores. */
  isMainLineOnly(): boolean {
    return this.mainLineOnly
  }

  /** Null until a run has come to its end. */
  getReport(): ReviewReport | null {
    return this.report
  }

  getRetryLists(): RetryLists {
    return this.retryLists
  }

  onStateChange(handler: Handler<ReviewState>): () => void {
    return this.events.on('state', handler)
  }

  onDone(handler: Handler<ReviewEvents['done']>): () => void {
    return this.events.on('done', handler)
  }

  onNotice(handler: Handler<ReviewEvents['notice']>): () => void {
    return this.events.on('notice', handler)
  }

  /** False: there is nothing to review, and the user was told why. */
  async load(handoff: ReportHandoff): Promise<boolean> {
    const isCurrent = this.runs.begin()
    const found = handoff.kind === 'local' ? localReviewInput(handoff) : await this.fetchRecord(handoff.chessid)
    if (!isCurrent()) return false
    if (typeof found === 'string') return this.refuse(found)
    if (!found.nodes[0].child.length) return this.refuse('下棋回合数为0，不支持复盘！')

    const { tree } = this
    this.chessid = handoff.kind === 'local' ? 0 : handoff.chessid
    this.game = found.game
    this.analyseParam = found.analyseParam
    tree.loadTree(found.nodes)
    const positions = subtreeIds(tree.getNodes(), 0).length
    this.mainLineOnly = tree.getBranchList().length > 1 && positions > mostPositions
    if (this.chessid) restoreReview(this.chessid, tree, this.options.clock.now())
    this.update({})
    if (this.mainLineOnly) this.notify(`棋谱分支较多（共 ${positions - 1} 手），AI 复盘仅分析主线`)
    return true
  }

  /** Asks for every position that isn't known yet; resolves when it has come to its end, or was overtaken. */
  async run(): Promise<void> {
    if (!this.game || this.state.analysing) return
    const isCurrent = this.runs.begin()
    const missing = this.missingPositions()
    let failedCount = 0
    this.update({ analysing: true, progressDone: 0, progressTotal: missing.length, failedCount })
    for (const [index, { step, nodeId }] of missing.entries()) {
      this.tree.jumpTo(step, nodeId)
      const answer = await this.ask(this.questionOnScreen(), isCurrent)
      if (!isCurrent()) return
      // Nobody answers the others either.
      if (answer === 'unreachable') {
        failedCount += missing.length - index
        break
      }
      if (answer === 'failed') failedCount += 1
      this.update({ progressDone: index + 1, failedCount })
    }
    this.finish(failedCount)
  }

  /** Stops a run; what it has found stays, and the next one goes on from there. */
  abort(): void {
    if (!this.state.analysing) return
    this.runs.cancel()
    this.giveUpWaiting()
    this.keep()
    this.update({ analysing: false })
  }

  /** The answers to what was asked over a lost connection will not come. */
  resume(): void {
    this.giveUpWaiting()
  }

  destroy(): void {
    this.left.abort()
    this.abort()
    this.runs.cancel()
    this.giveUpWaiting()
    this.stopHearing()
    this.events.off()
    // Whether or not it worked: a search that goes on ends by itself.
    void this.options.game.stopHighData({}).catch(() => {})
  }

  /** The line on screen. */
  line(): TreeNode[] {
    return this.tree.currentLine()
  }

  compareAt(idx: number): MoveCompare | null {
    return compareMoveAt(this.line(), idx)
  }

  /** Judges another move in place of a faulty one; null when nobody can tell. */
  async retryProbe({ id, position, score, correctStep }: RetryItem, move: string): Promise<{ score: number; grade: MoveGrade | null } | null> {
    const points = parseMoveCoords(move)
    if (this.state.analysing || !points || !mayPlay(position, points)) return null
    const judged = (nodeScore: number, isCorrect: boolean) =>
      ({ score: nodeScore, grade: gradeMove({ lastScore: score, nodeScore, mover: position.side, isCorrect, isKjk: false }) })
    // The fault was measured by it. Looked at anew, less deeply, the engine's move could seem the worse one.
    if (toDigitMove(correctStep) === toDigitMove(move)) return judged(scoreAfterBest(score), true)
    const nodes = this.tree.getNodes()
    const path = this.tree.getBranchList()[0].nodeIds.slice(0, id + 1)
    const positions = [...path.map((nodeId) => nodes[nodeId].position), positionAfter(position, points)]
    const answer = await this.ask({ positions, moveLines: [...movesOf(nodes, path), move], idx: id + 1 }, () => !this.state.analysing, 1)
    return typeof answer === 'number' ? judged(answer, false) : null
  }

  /** The record, or what to tell the user in its place. */
  private async fetchRecord(chessid: number): Promise<ReviewInput | string> {
    const { clock, records, ensureConnected } = this.options
    const reply = await untilThere(async () => {
      await ensureConnected()
      return records.getAnalyse({ chessid })
    }, { clock, unwanted: this.left.signal, onTrouble: () => this.notify('网络不太好，恢复后自动载入棋谱') })
    if (!reply || !succeeded(reply)) return reply?.message || '棋谱加载失败'
    return buildReviewInput(reply.data) ?? '棋谱数据缺失'
  }

  /** Every position once, where it comes first. */
  private missingPositions(): { step: number; nodeId: number }[] {
    const nodes = this.tree.getNodes()
    const branches = this.tree.getBranchList().slice(0, this.mainLineOnly ? 1 : undefined)
    const found = new Map<number, { step: number; nodeId: number }>()
    for (const { nodeIds } of branches) {
      for (const [step, nodeId] of nodeIds.entries()) {
        const { score, tipsStep } = nodes[nodeId]
        if (!found.has(nodeId) && (score === null || !tipsStep.length)) found.set(nodeId, { step, nodeId })
      }
    }
    return [...found.values()]
  }

  private questionOnScreen(): Question {
    const { tree, chessid } = this
    return {
      positions: this.line().map((node) => node.position),
      moveLines: tree.playedMoves(),
      idx: tree.getState().stepIndex,
      nodeId: tree.currentNodeId(),
      ...(chessid && { chessid }),
    }
  }

  private async ask(question: Question, isWanted: () => boolean, tries = mostTries): Promise<Answer> {
    let answer: Answer = 'failed'
    for (let left = tries; left > 0 && typeof answer !== 'number' && isWanted(); left--) answer = await this.tryOnce(question, isWanted)
    return answer
  }

  private async tryOnce({ nodeId, ...question }: Question, isWanted: () => boolean): Promise<Answer> {
    const { clock, game, ensureConnected } = this.options
    const seq = ++this.seq
    const request: AnalysisRequest | null = buildAnalysisRequest({
      ...question,
      nodeId: nodeId ?? -1000 - seq,
      seq,
      instId: this.instanceId,
      type: 'analyse',
      engineLevel: '17',
      engineIndex: 1,
      libraryKind: libraryKinds.masters,
    })
    if (!request) return 'failed'
    try {
      await ensureConnected()
    } catch {
      return 'unreachable'
    }
    // Its answer may come before it is acknowledged.
    const answer = new Promise<Answer>((resolve) => this.waiting.set(seq, resolve))
    try {
      const reply = isWanted() && await game.getData(request, () => isWanted() && this.waiting.has(seq))
      if (!reply || !succeeded(reply)) return 'failed'
      return await withLimit(answer, replyMs, clock, () => new Error('no answer'))
    } catch {
      return 'failed'
    } finally {
      this.waiting.delete(seq)
    }
  }

  private giveUpWaiting(): void {
    for (const end of this.waiting.values()) end('failed')
    this.waiting.clear()
  }

  private onPush(push: unknown): void {
    const reply = unwrapAnalysisReply(push)
    if (!reply || Array.isArray(reply) || !isReplyForInstance(reply, this.instanceId) || analysisReplySource(reply) !== 'engine') return
    const first = this.tree.firstPosition().side
    const node = this.tree.getNodes()[replyCurrentId(reply) ?? -1]
    if (node && mergeEngineResult(node, reply, { first, highEngine: false })) this.update({})
    const score = engineReplyScore(reply)
    if (score !== null) this.waiting.get(replySeqNo(reply) ?? 0)?.(orientScore(score, first))
  }

  private finish(failedCount: number): void {
    this.tree.showMainLine()
    const line = this.line()
    const { report, mistakes } = buildReviewReport(line, this.analyseParam)
    this.report = report
    this.retryLists = buildRetryLists(line, mistakes)
    this.keep()
    this.update({ analysing: false, done: true, failedCount })
    this.events.emit('done', { failedCount })
  }

  private keep(): void {
    if (this.chessid) keepReview(this.chessid, this.tree, this.options.clock.now())
  }

  private refuse(message: string): false {
    this.notify(message)
    return false
  }

  private notify(message: string): void {
    this.events.emit('notice', { message })
  }

  private update(change: Partial<ReviewState>): void {
    this.state = { ...this.state, ...change }
    this.events.emit('state', this.state)
  }
}

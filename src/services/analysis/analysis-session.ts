import type { Clock } from '@/core/clock'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { numberOf, type PlainObject } from '@/core/json'
import { pause } from '@/core/late'
import { libraryKinds, type AnalysisRequest, type LibraryKind } from '@/core/protocol/engine'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { words } from '@/core/protocol/words'
import type { EngineService } from '@/network/play/engine-service'
import {
  analysisReplySource, isReplyForInstance, replyCurrentId, replyParams, replySeqNo, unwrapAnalysisReply,
} from '@/rules/analysis/analysis-reply'
import { buildAnalysisRequest } from '@/rules/analysis/analysis-request'
import { mergeEngineResult, parseEngineLines } from '@/rules/analysis/engine-line'
import { autoMoveStep, parseEndingRows, parseLibraryRows } from '@/rules/analysis/library-row'
import type { Side } from '@/rules/board'
import { hasLegalMove, isSideInCheck, legalMoves } from '@/rules/legality'
import { normalizeIccsMove, parseMoveCoords } from '@/rules/move-text'
import type { Arrival, MoveTreeController } from '@/rules/tree/move-tree-controller'
import type { TreeNode } from '@/rules/tree/tree-node'
import { usageEventEngineFail } from '@/utils/usage/usage-events'
import type { UsageEvent, UsageFields } from '@/utils/usage/usage-tracker'
import { AiPlaySettings } from './ai-play-settings'
import { AnalysisRequestTracker } from './analysis-request-tracker'
import { EngineWaitReport, type WaitOutcome } from './engine-wait-report'
import { ResendWatchdog } from './resend-watchdog'

export type EngineLevel = AnalysisRequest['isDepth']
export type EngineIndex = AnalysisRequest['engineIndex']

export interface AnalysisState {
  /** Results for the position on screen are awaited. */
  loading: boolean
  /** They had to be asked for again. */
  slow: boolean
  engineLevel: EngineLevel
  engineIndex: EngineIndex
  libraryKind: LibraryKind
  /** What the computer plays. */
  aiSide: Side | null
}

export interface AnalysisEvents {
  state: AnalysisState
  /** Lines, rows or score of a node are others now. */
  nodeData: { nodeId: number }
  /** The side to move in the position that has just come on screen has no move. */
  gameEnd: { kind: 'checkmate' | 'stalemate' }
  /** Something to tell the user. */
  notice: { message: string }
}

export interface AnalysisSessionOptions {
  /** The game that is analysed; whoever plays and browses does it there. It may be filled later, and again. */
  tree: MoveTreeController
  clock: Clock
  game: Pick<EngineService, 'getData' | 'stopHighData' | 'onAnalyseAnalyseData'>
  /** Then a question leaves at once, before the page around it is drawn. */
  isConnected(): boolean
  ensureConnected(): Promise<void>
  isOffline(): boolean
  track(event: UsageEvent, fields: UsageFields): void
  /** The computer plays no sooner: the user sees his own move first. */
  aiMoveMinDelayMs?: number
}

interface Question {
  /** Only these moves are searched. */
  searchMoves?: string[]
  pauseMs?: number
}

/** Of steps that follow each other faster only the last asks the engine. */
const stepPauseMs = 150
/** Shallower lines are asked for again at each visit. */
const finalDepth = 17

const offlineText = '当前无网络，联网后自动继续'
const refusedText = '分析请求失败'

/**
 * Has the position on screen analysed, wherever the user goes in the tree, and keeps what comes in the nodes. The
 * computer may play one side.
 */
export class AnalysisSession {
  readonly tree: MoveTreeController
  readonly events = new EventEmitter<AnalysisEvents>()
  readonly aiPlay: AiPlaySettings
  private readonly options: AnalysisSessionOptions
  private readonly requests = new AnalysisRequestTracker()
  private readonly watchdog: ResendWatchdog
  private readonly wait: EngineWaitReport
  private readonly subscriptions: (() => void)[]
  private moveRequest: AnalysisRequest | null = null
  /** What was asked last. */
  private question: Question = {}
  private isStopped = false
  /** The last request got an answer, be it a refusal. */
  private isAnswered = true
  private arrivedAt = 0
  private state: AnalysisState = {
    loading: false, slow: false, engineLevel: '17', engineIndex: 1, libraryKind: libraryKinds.masters, aiSide: null,
  }

  constructor(options: AnalysisSessionOptions) {
    const { tree, clock, game, track } = options
    this.options = options
    this.tree = tree
    this.watchdog = new ResendWatchdog({ clock, resend: () => void this.resendInflight(), giveUp: () => this.failFast(this.isAnswered ? 'give_up' : 'net') })
    this.aiPlay = new AiPlaySettings(new ResendWatchdog({
      clock,
      resend: () => void this.resendMoveRequest(),
      giveUp: () => this.askOnForMove(),
    }))
    this.wait = new EngineWaitReport({
      clock,
      track,
      fields: () => ({ level: this.state.engineLevel, engine: this.state.engineIndex, ai: Number(this.state.aiSide !== null) }),
    })
    this.subscriptions = [
      tree.onArrival((arrival) => this.onArrival(arrival)),
      game.onAnalyseAnalyseData((push) => this.onPush(push)),
    ]
  }

  getState(): AnalysisState {
    return this.state
  }

  /** Its fields are written anew when results come, never changed in place. */
  currentNode(): TreeNode | null {
    return this.tree.getNodes()[this.tree.currentNodeId()] ?? null
  }

  isHighEngine(): boolean {
    return this.state.engineLevel === '-1' || this.state.engineIndex === 2
  }

  onStateChange(handler: Handler<AnalysisState>): () => void {
    return this.events.on('state', handler)
  }

  onNodeData(handler: Handler<AnalysisEvents['nodeData']>): () => void {
    return this.events.on('nodeData', handler)
  }

  onGameEnd(handler: Handler<AnalysisEvents['gameEnd']>): () => void {
    return this.events.on('gameEnd', handler)
  }

  onNotice(handler: Handler<AnalysisEvents['notice']>): () => void {
    return this.events.on('notice', handler)
  }

  setEngine(engineLevel: EngineLevel, engineIndex: EngineIndex): void {
    this.setEngineAndLibrary(engineLevel, engineIndex, this.state.libraryKind)
  }

  setLibrary(libraryKind: LibraryKind): void {
    this.setEngineAndLibrary(this.state.engineLevel, this.state.engineIndex, libraryKind)
  }

  setEngineAndLibrary(engineLevel: EngineLevel, engineIndex: EngineIndex, libraryKind: LibraryKind): void {
    if (this.update({ engineLevel, engineIndex, libraryKind }) && !this.isStopped) this.analyzeCurrent(true)
  }

  /** Null: the user plays both sides. */
  setAiSide(aiSide: Side | null): void {
    this.aiPlay.side = aiSide
    if (!this.update({ aiSide })) return
    this.aiPlay.disarm()
    this.analyzeCurrent(true)
  }

  /** Asks for the position anew. */
  recompute(): void {
    const node = this.currentNode()
    if (!node) return
    this.clearLines(node)
    this.analyzeCurrent(true)
  }

  /** Asks again for what a lost connection doesn't bring any more: the same moves, and the computer's too. */
  resume(): void {
    const { moveRequest } = this
    const node = this.currentNode()
    if (!node || this.isStopped) return
    const isMoveAwaited = moveRequest !== null && this.aiPlay.isArmed(moveRequest.currentId)
    const isAwaited = this.requests.inflight !== null || isMoveAwaited
    // High engines go on as long as they may.
    if (isAwaited || this.isHighEngine() || !this.isAnalysed(node)) void this.ask({ searchMoves: this.question.searchMoves })
  }

  /** Asks for another move than the engine's and those that were played here; the computer plays it. */
  forceChange(): void {
    const node = this.currentNode()
    if (!node) return
    const searchMoves = this.forcedSearchCandidates(node)
    if (!searchMoves.length) return this.notify('当前局面无可变着法')
    this.clearLines(node)
    if (this.isAiTurn()) this.aiPlay.arm(node.id)
    void this.ask({ searchMoves })
  }

  /** Plays the engine's best move; false when there is none. */
  attackBest(step = this.currentNode()?.tipsStep[0]): boolean {
    const move = parseMoveCoords(normalizeIccsMove(step))
    return move !== null && this.tree.tryUserMove(move)
  }

  /** Until the user goes somewhere, or `analyzeCurrent`. */
  stopAnalyse(): void {
    this.isStopped = true
    this.aiPlay.disarm()
    this.wait.drop()
    this.endWaiting()
    void this.stopHighData()
  }

  destroy(): void {
    this.stopAnalyse()
    for (const stop of this.subscriptions) stop()
    this.events.off()
  }

  /** Forced, it asks also for what is known already, and the computer moves where a line ends. */
  analyzeCurrent(force = false, pauseMs = 0): void {
    this.isStopped = false
    const node = this.currentNode()
    if (!node) return
    if (force && this.isAiTurn() && !this.tree.liveChildren(node.id).length) this.aiPlay.arm(node.id)
    const isAwaited = this.isAiTurn() && this.aiPlay.isArmed(node.id)
    if (!force && !isAwaited && this.isAnalysed(node)) {
      this.wait.drop()
      this.endWaiting()
      return this.events.emit('nodeData', { nodeId: node.id })
    }
    if (node.engineKey !== this.engineKey()) this.clearLines(node)
    void this.ask({ pauseMs })
  }

  private onArrival(arrival: Arrival): void {
    const { tree, aiPlay } = this
    const nodeId = tree.currentNodeId()
    this.arrivedAt = this.options.clock.now()
    if (arrival === 'load') this.requests.resetForInit()
    if (arrival === 'move' || (arrival === 'load' && !tree.hasMoves())) aiPlay.arm(nodeId)
    else aiPlay.disarm()
    if (this.isHighEngine()) void this.stopHighData()
    this.analyzeCurrent(false, arrival === 'step' ? stepPauseMs : 0)
    if (!this.canMove()) {
      const { board, side } = tree.currentPosition()
      const isMated = isSideInCheck(board, side)
      this.events.emit('gameEnd', { kind: isMated ? 'checkmate' : 'stalemate' })
    }
  }

  private isAiTurn(): boolean {
    return this.state.aiSide === this.tree.currentPosition().side
  }

  private canMove(): boolean {
    return hasLegalMove(this.tree.currentPosition())
  }

  private engineKey(): string {
    return `${this.state.engineLevel}.${this.state.engineIndex}`
  }

  private isAnalysed({ computerDetail, engineKey, libKind }: TreeNode): boolean {
    return (computerDetail[0]?.depth ?? 0) >= finalDepth && engineKey === this.engineKey() && libKind === this.state.libraryKind
  }

  private clearLines(node: TreeNode): void {
    if (!node.computerDetail.length && !node.tipsStep.length) return
    Object.assign(node, { computerDetail: [], tipsStep: [], engineKey: undefined })
    this.events.emit('nodeData', { nodeId: node.id })
  }

  private forcedSearchCandidates(node: TreeNode): string[] {
    const { tree } = this
    const tip = normalizeIccsMove(node.tipsStep[0])
    if (tip && !node.searchMove.includes(tip)) node.searchMove.push(tip)
    const played = tree.liveChildren(node.id).map((id) => normalizeIccsMove(tree.getNodes()[id].step))
    const legal = legalMoves(tree.currentPosition())
    const untried = legal.filter((move) => !node.searchMove.includes(move) && !played.includes(move))
    if (untried.length) return untried
    node.searchMove = tip ? [tip] : []
    const others = legal.filter((move) => move !== tip)
    return others.length ? others : legal
  }

  private buildRequest(seq: number, searchMoves?: string[], forceIsAiPlay?: false): AnalysisRequest | null {
    const { tree, state } = this
    const { stepIndex, currentNodeId } = tree.getState()
    return buildAnalysisRequest({
      positions: tree.currentLine().map(({ position }) => position),
      moveLines: tree.playedMoves(),
      idx: stepIndex,
      engineLevel: state.engineLevel,
      engineIndex: state.engineIndex,
      libraryKind: state.libraryKind,
      instId: this.requests.instanceId,
      seq,
      nodeId: currentNodeId,
      type: 'all',
      caltime: '0.5',
      forcedSearchMoves: searchMoves,
      forceIsAiPlay,
      ...this.aiPlay.payloadArgs(),
    })
  }

  /** Where the computer is to move there are two questions: for its move, and for what the user is shown. */
  private async ask(question: Question): Promise<void> {
    const { searchMoves, pauseMs = 0 } = question
    this.question = question
    const { clock, isOffline, isConnected, ensureConnected } = this.options
    const seq = this.requests.nextSeq()
    const request = this.buildRequest(seq, searchMoves, false)
    if (!request) return
    const moveRequest = this.isAiTurn() ? this.buildRequest(seq, searchMoves) : null
    this.moveRequest = moveRequest
    this.requests.begin(request)
    this.wait.begin()
    if (this.isHighEngine()) this.watchdog.start(90_000, 0)
    else this.watchdog.start(20_000, 2)
    if (moveRequest && this.aiPlay.isArmed(request.currentId) && this.canMove()) this.aiPlay.startWatchdog()
    this.update({ loading: true, slow: false })

    const isWanted = () => this.requests.inflight === request
    try {
      if (pauseMs) await pause(clock, pauseMs)
      if (!isWanted()) return
      if (isOffline()) return this.failFast('offline')
      if (searchMoves && this.isHighEngine()) await this.stopHighData()
      this.isAnswered = false
      if (!isConnected()) await ensureConnected()
      if (!isWanted()) return
      await Promise.all([moveRequest, request].map(async (body) => {
        const reply = body && await this.options.game.getData(body, isWanted)
        this.isAnswered = true
        if (reply && !succeeded(reply) && isWanted()) this.onRefusal(reply)
      }))
    } catch {
      // The watchdog asks the normal engine again.
      if (isWanted() && (isOffline() || this.isHighEngine())) this.failFast(isOffline() ? 'offline' : 'net')
    }
  }

  private onRefusal({ errno, message }: ResultRecord): void {
    this.wait.drop()
    this.endWaiting()
    if (this.isHighEngine() && message.toUpperCase().includes(words.paidEngine)) {
      this.notify('该引擎为会员功能，已切回Orvalo')
      return this.setEngine('17', 1)
    }
    this.notify(message || refusedText)
    this.options.track(usageEventEngineFail, { code: Number(errno), msg: message })
  }

  private async resendInflight(): Promise<void> {
    const request = this.requests.inflight
    if (!request) return
    const isWanted = () => this.requests.inflight === request
    this.wait.noteResend()
    this.update({ slow: true })
    try {
      this.isAnswered = false
      await this.options.ensureConnected()
      if (isWanted()) await this.options.game.getData(request, isWanted)
      this.isAnswered = true
    } catch {
      // The watchdog goes on.
    }
  }

  /** The user waits for nothing else, and has no button for it. */
  private askOnForMove(): void {
    if (this.isAnswered) this.notify('电脑思考超时，正在重试')
    this.aiPlay.startWatchdog()
    void this.resendMoveRequest()
  }

  private async resendMoveRequest(): Promise<void> {
    const request = this.moveRequest
    const isWanted = () => request !== null && this.moveRequest === request && this.aiPlay.isArmed(request.currentId)
    try {
      await this.options.ensureConnected()
      if (!request || !isWanted()) return
      const reply = await this.options.game.getData(request, isWanted)
      if (!succeeded(reply) && isWanted()) this.notify(reply.message || refusedText)
    } catch {
      // The watchdog goes on.
    }
  }

  private failFast(outcome: Exclude<WaitOutcome, 'ok'>): void {
    this.wait.settle(outcome)
    this.endWaiting()
    if (this.options.isOffline()) this.notify(offlineText)
    else this.notify(outcome === 'net' ? '连接服务器失败，恢复后自动继续' : '引擎繁忙，请稍后再试')
  }

  private endWaiting(): void {
    this.watchdog.clear()
    this.requests.inflight = null
    this.update({ loading: false, slow: false })
  }

  private async stopHighData(): Promise<void> {
    // Whether or not it worked: a search that goes on ends by itself.
    await this.options.game.stopHighData({}).catch(() => {})
  }

  private onPush(push: unknown): void {
    const reply = unwrapAnalysisReply(push)
    if (!reply) return
    if (Array.isArray(reply)) return this.onMasterReply(reply)
    const node = this.tree.getNodes()[replyCurrentId(reply) ?? -1]
    if (!isReplyForInstance(reply, this.requests.instanceId) || !node || node.deleted) return
    const source = analysisReplySource(reply)
    if (source === 'engine') this.onEngineReply(node, reply)
    else if (source === 'ending') {
      const rows = parseEndingRows(reply, node.position, this.tree.firstPosition().side)
      this.storeRows(node, { chessdbDetail: rows })
      this.playAiMove(autoMoveStep(reply, rows[0], source), node)
    } else if (numberOf(replyParams(reply).isStartLibrary ?? this.state.libraryKind) === this.state.libraryKind) {
      const rows = parseLibraryRows(reply, node.position)
      this.storeRows(node, { openbookDetail: rows })
      this.playAiMove(autoMoveStep(reply, rows.find(({ isFollowed }) => isFollowed), 'opening'), node)
    }
  }

  /** Names no request: it belongs to the node that is waited for when its moves can be played there. */
  private onMasterReply(reply: unknown[]): void {
    const node = this.currentNode()
    if (!node || this.requests.inflight?.currentId !== node.id) return
    const rows = parseLibraryRows(reply, node.position)
    const legal = legalMoves(node.position)
    if (rows.every(({ step4 }) => legal.includes(normalizeIccsMove(step4)))) this.storeRows(node, { openbookDetail: rows })
  }

  private storeRows(node: TreeNode, rows: Partial<Pick<TreeNode, 'openbookDetail' | 'chessdbDetail'>>): void {
    Object.assign(node, rows, { libKind: this.state.libraryKind })
    this.events.emit('nodeData', { nodeId: node.id })
  }

  private onEngineReply(node: TreeNode, reply: PlainObject): void {
    const { isDepth, engineIndex, isAiPlay } = replyParams(reply)
    if (Number(isDepth) !== Number(this.state.engineLevel)) return
    if (isAiPlay !== true && Number(engineIndex ?? 1) !== this.state.engineIndex) return
    if (this.requests.isOutdated(node.id, replySeqNo(reply))) return
    const first = this.tree.firstPosition().side
    const [deepest] = parseEngineLines(reply, node.position, first)
    if (isAiPlay === true && typeof reply.result !== 'string') return this.playAiMove(deepest?.steps[0], node)

    // A reply that was overtaken, or comes twice, takes nothing away.
    const isOvertaken = !this.isHighEngine() && (deepest?.depth ?? Infinity) < (node.computerDetail[0]?.depth ?? 0)
    if (!isOvertaken) {
      mergeEngineResult(node, reply, { first, highEngine: this.isHighEngine() })
      node.engineKey = this.engineKey()
    }
    if (this.requests.inflight?.currentId === node.id) {
      this.wait.settle('ok')
      this.endWaiting()
    }
    if (!isOvertaken) this.events.emit('nodeData', { nodeId: node.id })
  }

  private playAiMove(step: string | undefined, node: TreeNode): void {
    const { clock, aiMoveMinDelayMs = 0 } = this.options
    const wanted = this.moveRequest?.searchMoves
    if (!step || node !== this.currentNode() || !this.aiPlay.isArmed(node.id) || !this.isAiTurn()) return
    if (wanted && !wanted.includes(normalizeIccsMove(step))) return
    const early = this.arrivedAt + aiMoveMinDelayMs - clock.now()
    if (early > 0) clock.after(early, () => this.playAiMove(step, node))
    else this.attackBest(step)
  }

  private notify(message: string): void {
    this.events.emit('notice', { message })
  }

  /** True when that is a change. */
  private update(change: Partial<AnalysisState>): boolean {
    const next = { ...this.state, ...change }
    const isChange = (Object.keys(next) as (keyof AnalysisState)[]).some((key) => next[key] !== this.state[key])
    if (isChange) {
      this.state = next
      this.events.emit('state', next)
    }
    return isChange
  }
}

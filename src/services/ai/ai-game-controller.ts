/*
 * Runs the game between the user and the engine: it owns the played line, the phase and the
 * result, and tells the page of changes by events. Moves of both sides go through applyMove(),
 * which plays, judges and publishes, then asks the engine or lets the referee wait for the
 * service. The engine's turn and the optional referee reach the game through functions handed over
 * in the constructor. What makes pending work obsolete raises the session number, by which late
 * answers can be told from present ones. bind() comes before the engine's answers can arrive,
 * destroy() at the end.
 */
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { words } from '@/core/protocol/words'
import type { EngineService } from '@/network/play/engine-service'
import { otherSide, type Side } from '@/rules/board'
import { legalPrefix } from '@/rules/game-line'
import { RepetitionJudge } from '@/rules/judge/repetition-judge'
import { hasLegalMove, isSideInCheck, mayPlay } from '@/rules/legality'
import { formatIccsMove, type MovePoints } from '@/rules/move-text'
import { countQuietPlies, naturalLimitPlies } from '@/rules/natural-limit'
import { formatPosition, startPosition, type Position } from '@/rules/position'
import type { RefereeVerdict } from '@/rules/referee-verdict'
import {
  isLive, type AiGameConfig, type AiGameEvents, type AiGameOver, type AiGameState, type AiMover,
  type BoardResetReason,
} from './ai-game'
import { EngineTurn, type EngineTurnOptions } from './engine-turn'
import { PlayedLine } from './played-line'
import { AiRefereeArbiter } from './referee/ai-referee-arbiter'
import type { LocalEnd } from './referee/end-confirm-timer'
import type { RefereeAck } from './referee/referee-ack'
import { ServerRefereeSession, type RefereeRules, type ServerRefereeOptions } from './referee/server-referee-session'

export interface AiGameControllerOptions extends EngineTurnOptions {
  game: Pick<EngineService, 'getBestMove' | 'getScore' | 'onBestMoveData'>
  /** The present score as red sees it; the engine weighs draw offers by it. */
  evaluateDrawScore?(): number | null
  subscribeResumed?(handler: () => void): () => void
  subscribeLineBack?(handler: () => void): () => void
  /** Without it the app alone judges the games. */
  serverReferee?: Omit<ServerRefereeOptions, 'clock'>
}

interface DrawRules {
  /** The fewest plies before a resignation. */
  drawStep: number
  /**
   * A draw offer needs the larger of this and drawStep; the default of 60 plies is 30 moves by
   * each side.
   */
  drawMinPlies: number
  /** The engine declines a draw when it stands at least so well. */
  drawAiScore: number
}

/** How a ply leaves the game: "held" waits for the service to confirm its end. */
type Outcome = 'open' | 'over' | 'held'

/**
 * start() grants it afresh, so a restarted or resumed game has the full number again.
 */
const undosOfGame = 999

/** One game after another between the user and the engine. It draws nothing: the page follows its events. */
export class AiGameController {
  private readonly options: AiGameControllerOptions
  private readonly events = new EventEmitter<AiGameEvents>()
  private readonly judge: RepetitionJudge
  private readonly engine: EngineTurn
  private readonly referee: AiRefereeArbiter | null
  private readonly drawRules: DrawRules = { drawStep: 1, drawMinPlies: 60, drawAiScore: -50 }
  /**
   * null until bind(), which thereby subscribes once however often it is called.
   */
  private subscriptions: (() => void)[] | null = null

  private config: AiGameConfig = { levelRow: null, userSide: 'red' }
  private line = new PlayedLine(startPosition)
  private phase: AiGameState['phase'] = 'setup'
  private undoLeft = undosOfGame
  /**
   * One object from the end of a game to the next start. Others may compare it by identity to
   * learn whether that game is still the present one, so don't replace it by a copy.
   */
  private gameOver: AiGameOver | null = null
  /** Raised by all that makes pending work obsolete. It begins with the time: no late answer to another page's game fits. */
  private session: number
  /**
   * True while resume() rebuilds a game. Meanwhile the engine isn't asked, the service's saved
   * game is adopted instead of a new one begun, and the line is judged by the app alone.
   */
  private resuming = false

  constructor(options: AiGameControllerOptions) {
    this.options = options
    this.session = options.clock.now()
    this.judge = new RepetitionJudge(options.trace)
    this.engine = new EngineTurn(
      {
        // Functions instead of values, since start() replaces the line and the config, and the
        // referee is only made after the engine's turn.
        session: () => this.session,
        line: () => this.line,
        config: () => this.config,
        referee: () => this.referee,
        changed: () => this.emitState(),
        notice: (message) => this.notice(message),
        play: (iccs, by, score, ack) => this.applyMove(iccs, by, score, ack),
        engineLost: (reason) => this.endGame(this.lossOf(this.getAiSide()), reason),
        endServer: (over) => this.endByServer(over),
      },
      options,
    )
    this.referee = options.serverReferee ? this.createReferee(options.serverReferee) : null
  }

  /**
   * The referee gets the same clock as the engine's turn, and its decisions come back through the
   * methods that also serve a game without it.
   */
  private createReferee(serverReferee: Omit<ServerRefereeOptions, 'clock'>): AiRefereeArbiter {
    const { clock, track } = this.options
    return new AiRefereeArbiter(
      new ServerRefereeSession({ ...serverReferee, clock }),
      {
        session: () => this.session,
        moves: () => this.line.moves,
        userSide: () => this.config.userSide,
        isOver: () => !this.isOpen(),
        changed: () => this.emitState(),
        invalidate: () => this.supersede(),
        endLocal: (result, reason) => this.endGame(result, reason),
        endServer: (over) => this.endByServer(over),
        notice: (text) => this.notice(text),
        requestAiMove: () => this.engine.requestAiMove(),
        resync: (moves) => this.applyResync(moves),
        trackLevel: () => this.engine.trackLevel(),
      },
      { clock, track },
    )
  }

  onStateChange(handler: Handler<AiGameState>): () => void {
    return this.events.on('state', handler)
  }

  onAiMoveApplied(handler: Handler<AiGameEvents['aiMove']>): () => void {
    return this.events.on('aiMove', handler)
  }

  onNotice(handler: Handler<AiGameEvents['notice']>): () => void {
    return this.events.on('notice', handler)
  }

  onBoardReset(handler: Handler<AiGameEvents['boardReset']>): () => void {
    return this.events.on('boardReset', handler)
  }

  /** From now on the engine's answers arrive. */
  bind(): void {
    this.subscriptions ??= [
      this.options.game.onBestMoveData((push) => this.engine.handleBestMovePush(push)),
      this.options.subscribeResumed?.(() => this.engine.onConnectionResumed()) ?? (() => {}),
      this.options.subscribeLineBack?.(() => this.engine.onLineBack()) ?? (() => {}),
    ]
  }

  destroy(): void {
    // First of all, so that nothing still pending can act on a controller that is being taken
    // down.
    this.supersede()
    this.referee?.clear()
    this.referee?.srv.reset()
    for (const stop of this.subscriptions ?? []) stop()
    this.events.off()
  }

  getState(): AiGameState {
    // The moves are copied, so a holder of the state can't change the line. `thinking` stands
    // after the spread flags in order to override them: it is also true while the referee is
    // ending the game.
    const { moves, position } = this.line
    return {
      phase: this.phase,
      userSide: this.config.userSide,
      levelName: this.config.levelRow?.name ?? '',
      position,
      lastMove: this.line.lastMove,
      moves: [...moves],
      movesIndex: moves.length,
      ...this.engine.flags,
      thinking: this.engine.flags.thinking || this.referee?.isEnding() === true,
      undoLeft: this.undoLeft,
      gameOver: this.gameOver,
    }
  }

  getConfig(): AiGameConfig {
    return copyConfig(this.config)
  }

  getStart(): Position {
    return this.line.start
  }

  getAiSide(): Side {
    return otherSide(this.config.userSide)
  }

  getLevelIndex(): number {
    return this.config.levelRow?.index ?? 0
  }

  /** "" unless the service referees the game. */
  getRefereeGid(): string {
    return this.referee?.srv.getGid() ?? ''
  }

  getRefereeRules(): RefereeRules | null {
    return this.referee?.srv.getRules() ?? null
  }

  /** What isn't a usable number stays as it was. */
  configureRebot({ drawStep, drawMinPlies, drawAiScore }: Partial<DrawRules>): void {
    const rules = this.drawRules
    if (isCount(drawStep)) rules.drawStep = drawStep
    if (isCount(drawMinPlies)) rules.drawMinPlies = drawMinPlies
    // Unlike the two counts this may be negative, so it only has to be finite.
    if (Number.isFinite(drawAiScore)) rules.drawAiScore = Number(drawAiScore)
  }

  start(config: AiGameConfig): void {
    // The old game's work is made obsolete before any field changes. The new line must then be
    // there before the judge and the service are given its start position.
    this.supersede()
    this.referee?.clear()
    this.config = copyConfig(config)
    this.line = new PlayedLine(config.start ?? startPosition)
    this.judge.reset(this.line.start)
    // The demand to vary from a repetition belongs to the line that has just been dropped.
    this.engine.setChangeMove('')
    this.phase = 'playing'
    this.undoLeft = undosOfGame
    this.gameOver = null
    if (this.resuming) this.referee?.srv.adoptSaved()
    else this.referee?.srv.begin({ level: this.getLevelIndex(), computer: this.getAiSide(), fen: formatPosition(this.line.start) })
    this.announce('start')
  }

  restart(): void {
    // The config still holds its start position, so a game from a special position begins there
    // again.
    if (this.phase !== 'setup') this.start(this.config)
  }

  /** Goes on with a saved game, up to its first move that can't be played. */
  resume(config: AiGameConfig, moves: readonly string[]): void {
    // start() announces an empty board, on which the engine might be to move; the flag keeps it
    // from being asked before the saved moves are in.
    this.resuming = true
    this.start(config)
    // None of these plies counts as known, as the line has just been made.
    this.line.replace(legalPrefix(this.line.start, moves), 0)
    // The moves before it were judged when they were played.
    if (this.line.moves.length > 0) this.judgeAfterMove(null)
    // Lowered before the announcement, which otherwise wouldn't ask the engine when the saved game
    // stops at its turn.
    this.resuming = false
    this.announce('resume')
  }

  toSetup(): void {
    this.supersede()
    this.referee?.clear()
    this.phase = 'setup'
    this.emitState()
  }

  userMove(move: MovePoints): boolean {
    // Two different tests: the method asks whether the user may move at all now, the imported
    // function whether this move fits the position.
    if (!this.mayPlay() || !mayPlay(this.line.position, move)) return false
    this.applyMove(formatIccsMove(move.from, move.to), 'user', null, null)
    return true
  }

  /** Asks the engine anew; false when there is nothing to ask. */
  retryAiMove(): boolean {
    return this.engine.retry()
  }

  /** False when it is too early; what the engine says to it comes as a notice or as the end of the game. */
  requestDraw(): boolean {
    const { drawStep, drawMinPlies, drawAiScore } = this.drawRules
    if (!this.isOpen() || this.engine.flags.thinking) return false
    if (this.referee?.isServer()) {
      // Not awaited: the outcome arrives through the referee's callbacks, and true only says that
      // the offer is on its way.
      void this.referee.end('draw')
      return true
    }
    if (this.line.moves.length < Math.max(drawStep, drawMinPlies)) return false
    const score = this.options.evaluateDrawScore?.() ?? 0
    // Turns red's view into the engine's. With the engine black and the limit at -50, a score of
    // 50 gives -50 and is declined, while 51 gives -51 and is accepted. A missing score counts as
    // 0.
    const own = Number.isFinite(score) ? score * (this.getAiSide() === 'red' ? 1 : -1) : 0
    if (own >= drawAiScore) {
      this.notice('对方拒绝议和')
      return true
    }
    this.supersede()
    this.endGame(3, '我方求和')
    return true
  }

  /** `leave`: the user leaves a running game, which is never too early. */
  resign(leave = false): boolean {
    if (!this.isOpen()) return false
    if (this.referee?.isServer()) {
      void this.referee.end(leave ? 'leave' : 'resign')
      return true
    }
    // With the default drawStep of 1 a game without a move can't be resigned, except on leaving.
    if (!leave && this.line.moves.length < this.drawRules.drawStep) return false
    this.supersede()
    this.endGame(this.lossOf(this.config.userSide), '我方认输')
    return true
  }

  /** Takes back the user's last move and the engine's answer. */
  undo(): boolean {
    const { moves } = this.line
    if (!this.mayPlay() || this.undoLeft <= 0 || moves.length === 0) return false
    this.supersede()
    // It is the user's turn, so the last two plies are his move and the answer. If the line holds
    // just the engine's first move, slice() gives an empty list and the count is kept from
    // becoming -1.
    this.goBackTo(moves.slice(0, -2), Math.max(0, moves.length - 2))
    this.undoLeft--
    this.announce('undo')
    return true
  }

  /** The user goes and the game is given up; the page ends its controller. */
  abandon(): void {
    if (this.phase === 'playing') this.referee?.abandon()
  }

  private isOpen(): boolean {
    return isLive({ phase: this.phase, gameOver: this.gameOver })
  }

  private isUserTurn(): boolean {
    return this.line.position.side === this.config.userSide
  }

  private mayPlay(): boolean {
    // Without a referee `busy()` yields undefined, which counts as not busy.
    return this.isOpen() && !this.engine.flags.thinking && !this.referee?.busy() && this.isUserTurn()
  }

  /**
   * Results are numbered by the winner: 1 for red, 2 for black, 3 for a draw. So red's loss is 2.
   */
  private lossOf(side: Side): 1 | 2 {
    return side === 'red' ? 2 : 1
  }

  private supersede(): void {
    this.session++
    this.engine.stop()
  }

  private emitState(): void {
    this.events.emit('state', this.getState())
  }

  private notice(message: string): void {
    this.events.emit('notice', { message })
  }

  /** After a change of the position: the page draws it anew, and the engine goes on if it is its turn. */
  private announce(reason: BoardResetReason): void {
    // A handler may start another game during the two events below. That one raises the session
    // and asks the engine itself, so the comparison keeps this call from asking a second time.
    const { session } = this
    this.emitState()
    this.events.emit('boardReset', { reason })
    if (!this.resuming && session === this.session && this.isOpen() && !this.isUserTurn()) this.engine.requestAiMove()
  }

  /** `known` plies of the new line are those that were here before. */
  private goBackTo(moves: readonly string[], known: number): void {
    this.line.replace(moves, known)
    // The service's session has to forget what followed the plies both lines share.
    this.referee?.srv.forgetFrom(known)
    this.engine.setChangeMove('')
  }

  private applyResync(serverMoves: readonly string[]): void {
    const { start, moves } = this.line
    const keep = legalPrefix(start, serverMoves)
    // Compares with the old line, so it must run before goBackTo(). If the third move differs, the
    // result is 2. If the service only adds moves, the first added one meets undefined and counts
    // as the change. -1 means that nothing kept differs, so all of it is known.
    const firstChange = keep.findIndex((move, ply) => move !== moves[ply])
    this.supersede()
    this.referee?.clear()
    this.goBackTo(keep, firstChange < 0 ? keep.length : firstChange)
    this.notice('棋局已与服务器同步')
    this.announce('resync')
  }

  /** `ack` is what the service's referee said to an engine move. */
  private applyMove(iccs: string, by: AiMover, score: number | null, ack: RefereeAck | null): void {
    const played = this.line.play(iccs, score)
    // A move that can't be played leaves the line, the engine's turn and the page untouched.
    if (!played) return
    this.engine.stop()
    // Judged before the state goes out, so the page sees the move and the end it brings in one
    // state.
    const outcome = this.judgeAfterMove(ack)
    this.emitState()
    if (by !== 'user') this.events.emit('aiMove', { iccs, mv: played.mv, by, captured: played.captured })
    // A held end asks nobody for a move. An open game asks the engine after the user's move only;
    // after an engine move the user is next.
    if (outcome === 'held') this.referee?.awaitConfirm(by, ack)
    else if (outcome === 'open' && by === 'user') this.engine.requestAiMove()
  }

  private judgeAfterMove(ack: RefereeAck | null): Outcome {
    const { start, position, moves } = this.line
    const { board, side } = position
    // The moves of a saved game bring no verdict from the service, so they are judged here even if
    // it referees.
    const isRefereed = !this.resuming && this.referee?.isServer() === true
    // The service's verdict goes before all that the app finds itself.
    if (isRefereed && ack?.state === 'over') {
      this.markServerOver(ack.over)
      return 'over'
    }
    if (isRefereed && ack?.state === 'play' && ack.warning) this.notice(ack.warning)
    // `side` is to move after the ply just played. Without a legal move it loses either way; check
    // only decides which reason is shown.
    if (!hasLegalMove(position)) {
      const reason = isSideInCheck(board, side) ? words.mate : words.stalemate
      return this.localOver({ result: this.lossOf(side), reason, noMove: true }, isRefereed)
    }
    const verdict = this.judge.judge(moves, otherSide(side), this.config.userSide)
    if (verdict.kind === 'over') return this.localOver({ result: verdict.result, reason: verdict.reason, noMove: false }, isRefereed)
    if (verdict.kind === 'warn') {
      // The engine's hint is kept even under the service's referee, while the warning to the user
      // is left to the service then.
      if (verdict.changeMove) this.engine.setChangeMove(verdict.changeMove)
      if (!isRefereed && verdict.message) this.notice(verdict.message)
    }
    // The natural limit comes last and only without the service, so a mate on the very ply that
    // reaches it still wins.
    if (isRefereed || countQuietPlies(start, moves) < naturalLimitPlies) return 'open'
    return this.localOver({ result: 3, reason: '60回合自然限招判和', noMove: false }, false)
  }

  private localOver(end: LocalEnd, isRefereed: boolean): Outcome {
    if (isRefereed) {
      // The phase stays as it is until the end is confirmed.
      this.referee?.hold(end)
      return 'held'
    }
    this.endGameInternal(end.result, end.reason)
    return 'over'
  }

  /**
   * Sends no event: a caller may still have to add to the result or finish its own step before the
   * state goes out.
   */
  private endGameInternal(result: AiGameOver['result'], reason: string): AiGameOver {
    this.engine.stop()
    // A held end would end the game again.
    this.referee?.clear()
    this.phase = 'over'
    // For a red user result 2 is his loss, hence false; for a black user the loss would be 1, so
    // the same 2 gives true.
    const userWin = result === 3 ? null : result !== this.lossOf(this.config.userSide)
    this.gameOver = { result, reason, userWin }
    return this.gameOver
  }

  private endGame(result: AiGameOver['result'], reason: string): void {
    this.endGameInternal(result, reason)
    this.emitState()
  }

  private markServerOver({ result, reason, chessid }: RefereeVerdict): void {
    // Written into the same object, before the state is sent. An empty reason is replaced by a
    // general one.
    Object.assign(this.endGameInternal(result, reason || '棋局结束'), { byServer: true, chessid })
  }

  private endByServer(over: RefereeVerdict): void {
    // This end comes from outside a move, so an engine answer may still be pending and has to
    // become obsolete.
    this.supersede()
    this.markServerOver(over)
    this.emitState()
  }
}

function copyConfig({ levelRow, ...rest }: AiGameConfig): AiGameConfig {
  // The level row is copied too, and null stays null. A start position is shared with the
  // original.
  return { ...rest, levelRow: levelRow && { ...levelRow } }
}

function isCount(value: number | undefined): value is number {
  // 0 is a valid count: a drawStep of 0 allows resigning before the first move.
  return value !== undefined && Number.isFinite(value) && value >= 0
}

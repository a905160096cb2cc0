/*
 * Joins the board on the page to a game against the engine. A tap is read by `onBoardTap`, and a
 * move goes through `tryMove` to the controller, which may refuse it; an accepted one slides and
 * gets its sound or tip. The engine's moves enter at `handleAiMoveApplied` and share those last
 * two steps. Taps, selection and overlays use squares as seen, the controller uses squares as the
 * board counts them, so each crossing converts by `boardViewFlipped`. `animLockUntil` holds back
 * taps and overlays during a slide.
 */
import { markRaw } from 'vue'
import { systemClock } from '@/core/clock'
import { record } from '@/core/json'
import { toast } from '@/kit/dialogs'
import { pageMixin } from '@/kit/pages'
import { otherSide, type Side } from '@/rules/board'
import { parseFenBoard } from '@/rules/fen'
import { hasLegalMove, isSideInCheck } from '@/rules/legality'
import { formatIccsMove, normalizeIccsMove, parseIccsMove, type MovePoints } from '@/rules/move-text'
import { boardToViewPoint, viewToBoardPoint, type BoardPoint } from '@/rules/point'
import { isLive, type AiGameEvents, type AiGameState } from '@/services/ai/ai-game'
import type { AiGameController } from '@/services/ai/ai-game-controller'
import { createGameTipQueue, type GameTipQueue } from '@/services/play/game-tip-queue'
import type { SettlePlayer } from '@/services/play/settle-view'
import type { AppSettings } from '@/services/sound/app-settings'
import type { GameSoundName } from '@/services/sound/sound-player'
import { readStoredUserinfo } from '@/utils/session'
import { profileAvatar } from '@/utils/avatar'
import { accountService, ensureSocketConnected, soundPlayer } from '@/wiring'
import type { BoardPage } from './board-main-mixin'
import { meaningOfTap, tapDebounceMs, type PickedPiece } from './board-tap'

const slideMs = 200
/** Nothing is drawn or picked while a piece slides. */
const lockMs = slideMs + 50

const hintArrowColors: Record<Side, string> = { red: '#e52323', black: '#333333' }

/** The user's side of a board on which he plays against the engine. */
export interface AiBoard extends PickedPiece {
  me: Required<Pick<SettlePlayer, 'nickname' | 'rankText' | 'avatar'>>
  /**
   * Time of the last tap that got past the debounce, whether or not it led to anything.
   */
  lastTapAt: number
  /**
   * In milliseconds of `Date.now()`; 0 lifts the lock.
   */
  animLockUntil: number
  /** The tip over the board, "" for none. */
  gameTipKind: GameSoundName | ''
  /**
   * Null until the first tip is due.
   */
  gameTips: GameTipQueue | null
  soundSettings: AppSettings
  hintShown: boolean
  /** Shown as soon as the engine knows one. */
  hintAwaited: boolean
  /** The user has turned the board. */
  boardFlipManual: boolean
  /**
   * Cancels the redraw that a turn of the board has scheduled.
   */
  flipWait: (() => void) | null
  readonly userSide: Side
  readonly aiSide: Side
  readonly boardViewFlipped: boolean
  readonly isMyTurn: boolean
  readonly movesIndex: number
  readonly levelName: string
  readonly aiHeadThinkingSuffix: string
  readonly aiNetStalled: boolean
  loadMe(): Promise<void>
  onBoardTap(tap: Parameters<BoardPage['onBoardTap']>[0]): void
  /**
   * Takes squares as they are seen, while `slidePiece` takes them as the board counts them.
   */
  tryMove(from: BoardPoint, to: BoardPoint): void
  /** After the controller has played a move of the engine. */
  handleAiMoveApplied(move: Pick<AiGameEvents['aiMove'], 'mv' | 'captured'>): void
  slidePiece(move: MovePoints): void
  /** `side` may be in check now. */
  playMoveFeedback(captured: string, side: Side): void
  showGameTip(kind: GameSoundName): void
  onHint(): void
  paintHint(): void
  clearHint(): void
  /** The engine knows more about this position. */
  refreshHint(): void
  syncBoardFromCtrl(): void
  setBoardFlipManual(flip: boolean): void
  pick(picked: PickedPiece | null): void
  pushOverlay(): void
  onAiRetry(): void
}

/** What the page itself supplies. */
export interface AiBoardPage extends BoardPage, AiBoard {
  st: AiGameState | null
  ctrl: Pick<AiGameController, 'userMove' | 'getFenBoardPart' | 'retryAiMove'> | null
  /** The result that is shown; the board rests under it. */
  settle: object | null
  /** The best moves from the present position. */
  readonly aiTipsStep: string[]
  /** True while the board takes no moves; a tap goes to `onSealedTap` then. */
  readonly boardSealed?: boolean
  onSealedTap?(): void
}

export const aiBoardMixin = pageMixin<AiBoardPage, AiBoard>({
  data: () => ({
    me: { nickname: '我', rankText: '暂无级别', avatar: '' },
    selection: null,
    hints: [],
    lastTapAt: 0,
    animLockUntil: 0,
    gameTipKind: '',
    gameTips: null,
    soundSettings: soundPlayer.getSettings(),
    hintShown: false,
    hintAwaited: false,
    boardFlipManual: false,
    flipWait: null,
  }),

  computed: {
    userSide() {
      return this.st?.userSide ?? 'red'
    },
    aiSide() {
      return otherSide(this.userSide)
    },
    boardViewFlipped() {
      // Turning by hand reverses the usual view: black sees a flipped board until he turns it, red
      // only after he has.
      return (this.userSide === 'black') !== this.boardFlipManual
    },
    isMyTurn() {
      return isLive(this.st) && !this.st?.thinking && this.st?.sideToMove === this.userSide
    },
    movesIndex() {
      return this.st?.movesIndex ?? 0
    },
    levelName() {
      return this.st?.levelName ?? ''
    },
    // The first state that fits wins, so a stalled network hides slowness, and slowness hides
    // plain thinking.
    aiHeadThinkingSuffix() {
      if (this.st?.phase === 'setup') return ' (准备中…)'
      if (this.st?.phase !== 'playing') return ''
      if (this.st.netStalled) return ' (网络不稳定…)'
      if (this.st.thinkingSlow) return ' (网络缓慢…)'
      return this.st.thinking ? ' (思考中…)' : ''
    },
    aiNetStalled() {
      return isLive(this.st) && this.st?.netStalled === true
    },
  },

  // Without the cancelled wait a scheduled redraw could still run after the page has gone.
  onUnload() {
    this.gameTips?.clear()
    this.flipWait?.()
    soundPlayer.stopAll()
  },

  methods: {
    // Shows what the device has stored at once, then lets the server's answer replace it field by
    // field. An empty field keeps the value before it.
    async loadMe() {
      const take = (row: unknown) => {
        const { nickname, strengthname, avatar } = record(row)
        const { me } = this
        this.me = {
          nickname: text(nickname) || me.nickname,
          rankText: text(strengthname) || me.rankText,
          avatar: profileAvatar(avatar) || me.avatar,
        }
      }
      take(readStoredUserinfo())
      try {
        await ensureSocketConnected()
        take(await accountService.getSelfMemberInfo())
      } catch {
        // What the device knows of him will do.
      }
    },

    onBoardTap(tap) {
      const now = Date.now()
      // A dropped tap doesn't renew the time, so quick tapping still gets one tap through per
      // interval.
      if (now - this.lastTapAt < tapDebounceMs) return
      this.lastTapAt = now
      const board = this.boardRenderer
      if (!board || 'spareChar' in tap || !isLive(this.st) || this.settle) return
      // Comes before the checks of lock and turn, so a sealed board answers even during a slide or
      // on the engine's turn.
      if (this.boardSealed) return this.onSealedTap?.()
      // With a piece still picked the tap is judged even out of turn; `meaningOfTap` is told whose
      // turn it is.
      if (now < this.animLockUntil || (!this.selection && !this.isMyTurn)) return
      const { selection, hints, userSide: side, isMyTurn } = this
      const meaning = meaningOfTap(board, { selection, hints, side, isMyTurn }, tap)
      if (meaning.kind === 'move') this.tryMove(meaning.from, meaning.to)
      else if (meaning.kind === 'refuse') toast(meaning.text)
      else this.pick(meaning.kind === 'pick' ? meaning : null)
      if (meaning.kind === 'pick') soundPlayer.playSelect()
    },

    tryMove(viewFrom, viewTo) {
      // Read before the slide, because `applyMove` changes what stands on the target.
      const captured = this.boardRenderer?.getPieceAt(viewTo) ?? ''
      const layout = { boardViewFlipY: this.boardViewFlipped }
      const from = viewToBoardPoint(viewFrom, layout)
      const to = viewToBoardPoint(viewTo, layout)
      if (!from || !to) return
      // Cleared before the controller is asked, so that a refused move redraws the board without
      // the old pick.
      Object.assign(this, { selection: null, hints: [] })
      if (!this.ctrl?.userMove(from, to)) return this.pushOverlay()
      this.slidePiece({ from, to })
      // The engine's side is the one that may now be in check.
      this.playMoveFeedback(captured, this.aiSide)
    },

    handleAiMoveApplied({ mv, captured }) {
      this.slidePiece(mv)
      this.playMoveFeedback(captured, this.userSide)
    },

    slidePiece({ from, to }) {
      const board = this.boardRenderer
      if (!board) return
      // The hint belongs to the position before this move.
      this.clearHint()
      board.setInteractionOverlay(null, [], null)
      // Set after the overlay is emptied; from here `pushOverlay` draws nothing for 200 + 50 = 250
      // ms.
      this.animLockUntil = Date.now() + lockMs
      board.applyMove(formatIccsMove(from, to), { animate: true, durationMs: slideMs })
    },

    // Judges the controller's position, so the controller must have played the move already. One
    // signal is given per move: a capture that gives check shows only the check.
    playMoveFeedback(captured, side) {
      soundPlayer.vibrate()
      // The end has a tip of its own.
      if (this.st?.gameOver) return
      const board = parseFenBoard(this.ctrl?.getFenBoardPart() ?? '')
      // The service is about to confirm that end.
      if (!hasLegalMove(board, side)) soundPlayer.playDrop()
      else if (isSideInCheck(board, side)) this.showGameTip('gameChecked')
      else if (captured) this.showGameTip('gameEat')
      else soundPlayer.playDrop()
    },

    showGameTip(kind) {
      // Made once and kept. `markRaw` stops Vue from wrapping the queue in a reactive proxy.
      this.gameTips ??= markRaw(createGameTipQueue({
        show: (shown) => {
          this.gameTipKind = shown
        },
        hide: () => {
          this.gameTipKind = ''
        },
        sound: (shown) => soundPlayer.playGameTip(shown),
      }))
      this.gameTips.push(kind)
    },

    // Works as a switch. Hiding comes first, so a shown hint can be put away even when the board
    // is sealed or the engine is to move.
    onHint() {
      if (this.hintShown) return this.clearHint()
      if (this.boardSealed) return this.onSealedTap?.()
      if (!this.isMyTurn) return toast('轮到你走棋时才能提示')
      this.paintHint()
      // `paintHint` leaves `hintShown` false when it had no move to draw; `refreshHint` then tries
      // again.
      this.hintAwaited = !this.hintShown
      if (this.hintAwaited) toast('正在分析，请稍候')
    },

    // Returns before changing anything if there is no board or no readable best move, so both hint
    // flags keep their values.
    paintHint() {
      const [best] = this.aiTipsStep
      const points = parseIccsMove(normalizeIccsMove(best))
      const layout = { boardViewFlipY: this.boardViewFlipped }
      const from = boardToViewPoint(points?.from, layout)
      const to = boardToViewPoint(points?.to, layout)
      if (!this.boardRenderer || !from || !to) return
      this.boardRenderer.setTipsHalo(from)
      this.boardRenderer.setReviewOverlay({ arrows: [{ from, to, color: hintArrowColors[this.userSide], label: '先' }] })
      Object.assign(this, { hintShown: true, hintAwaited: false })
    },

    clearHint() {
      // Dropped even when no hint is drawn, or a later answer of the engine would still paint one.
      this.hintAwaited = false
      if (!this.hintShown) return
      this.hintShown = false
      this.boardRenderer?.setTipsHalo(null)
      this.boardRenderer?.setReviewOverlay(null)
    },

    refreshHint() {
      if (this.hintShown || this.hintAwaited) this.paintHint()
    },

    // Redraws everything from the controller. The lock has to go first, since `pick` ends in
    // `pushOverlay`, which does nothing while it holds. The pick is dropped because its squares
    // are those of the view before; the hint comes last, converted for the present view.
    syncBoardFromCtrl() {
      if (!this.boardRenderer || !this.ctrl) return
      this.animLockUntil = 0
      this.boardRenderer.setBoard(this.ctrl.getFenBoardPart())
      this.boardRenderer.setBoardViewFlip(this.boardViewFlipped)
      this.pick(null)
      this.refreshHint()
    },

    // The flag changes at once, the drawing when the lock ends: 100 ms into a slide the redraw
    // waits another 150. A second turn replaces the redraw still waiting.
    setBoardFlipManual(flip) {
      this.flipWait?.()
      this.boardFlipManual = flip
      // A piece that slides arrives first.
      this.flipWait = systemClock.after(Math.max(0, this.animLockUntil - Date.now()), () => this.syncBoardFromCtrl())
    },

    pick(picked) {
      this.selection = picked?.selection ?? null
      this.hints = picked?.hints ?? []
      this.pushOverlay()
    },

    pushOverlay() {
      if (Date.now() < this.animLockUntil) return
      const { from, to } = this.st?.lastMove ?? {}
      const layout = { boardViewFlipY: this.boardViewFlipped }
      const last = { from: boardToViewPoint(from, layout), to: boardToViewPoint(to, layout) }
      // Marked only when both ends are known, so a game without a last move shows none.
      const lastMove = last.from && last.to ? { from: last.from, to: last.to } : null
      this.boardRenderer?.setInteractionOverlay(this.selection, this.hints, lastMove)
    },

    onAiRetry() {
      if (this.ctrl?.retryAiMove()) toast('正在重试…')
    },
  },
})

/**
 * Null and undefined become "", so that `||` in `loadMe` falls back to the earlier value.
 */
function text(value: unknown): string {
  return String(value ?? '').trim()
}

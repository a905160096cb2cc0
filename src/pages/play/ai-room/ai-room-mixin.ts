/*
 * Runs one game against the computer for a page, from its opening until the user leaves. beginRoom
 * builds the controller, listens to it and, after a limited wait for the rules, resumes or starts
 * the game. From then on the controller drives the page: state changes come in through
 * applyAiState, which saves the game and hands its end to settleGame, and resets of the board
 * through onBoardReset. A back press leads to confirmLeave, then onLeaveDecision and exitAiPage.
 * The flag `exiting` is shared by the ways out: once set, it blocks a second navigation and
 * further saving.
 */
import { markRaw } from 'vue'
import { aiBoardMixin } from '@/board/old/ai-board-mixin'
import { createAiGameController } from '@/board/ai-game-objects'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { toast } from '@/kit/dialogs'
import { getPages, goBack, pageMixin, replacePage, switchTab } from '@/kit/pages'
import { subscribeResumed } from '@/network/resumed'
import { isLive, type AiGameOver, type AiGameState, type BoardResetReason } from '@/services/ai/ai-game'
import type { AiGameController } from '@/services/ai/ai-game-controller'
import { clearAiHistory, readAiHistory, writeAiHistory } from '@/services/ai/ai-history'
import { navigateBackOrHome } from '@/utils/navigation'
import { homeRoute } from '@/utils/product'
import { computerApi, loadSoundSettingsFromServer } from '@/wiring'
import type { AiRoomPage } from './ai-room-page'
import type { RoomEntry } from './room-entry'

const setupUrl = '/pages/play/ai-setup'

/** A game without the service's rules of play would have no referee. */
const settingsLimitMs = 3000
/** A warning of the judge takes its time to read. */
const noticeMs = 2500
/** Who leaves a game that is this long has lost it. */
const lostWithPlies = 5

export interface AiRoom {
  /**
   * Null before beginRoom and again after onUnload.
   */
  ctrl: AiGameController | null
  st: AiGameState | null
  /** Index of the level. */
  aiLevelId: number
  subscriptions: (() => void)[]
  /**
   * The end that has been handed to settleGame, so that later states with the same object don't
   * settle it twice.
   */
  settledOver: AiGameOver | null
  leaveConfirmShow: boolean
  exiting: boolean
  readonly leaveConfirmMessage: string
  /** Once for each page, with a user. */
  beginRoom(entry: RoomEntry): Promise<void>
  loadRules(ctrl: AiGameController, referee: { on: boolean }): Promise<void>
  applyAiState(state: AiGameState): void
  onBoardReset(reason: BoardResetReason, flip: boolean): void
  persistAiHistory(): void
  closeOverlays(): void
  confirmLeave(): void
  onLeaveDecision(leave: boolean): void
  exitAiPage(): void
  /** To where a game is chosen. */
  openSetup(): void
}

export const aiRoomMixin = pageMixin<AiRoomPage, AiRoom>({
  mixins: [aiBoardMixin],

  data: () => ({
    ctrl: null,
    st: null,
    aiLevelId: 0,
    subscriptions: [],
    settledOver: null,
    leaveConfirmShow: false,
    exiting: false,
  }),

  computed: {
    // The stalled case comes first because onLeaveDecision neither resigns nor drops such a game,
    // however many plies it has.
    leaveConfirmMessage() {
      if (this.st?.netStalled) return '网络不稳定，棋局已保存，下次进入人机可接着下。确定退出吗？'
      return this.movesIndex >= lostWithPlies ? '您确定要退出吗？\n现在退出，本局算您认输' : '您确定要退出吗？'
    },
  },

  // True means that the press was used up here. Open overlays go first, so a back press on the
  // leave question only closes it and the game goes on.
  onBackPress() {
    if (this.leaveConfirmShow || this.dockConfirm || this.menuOpen || this.settingsOpen || this.showAnalyse) {
      this.closeOverlays()
      return true
    }
    if (this.exiting || !isLive(this.st)) return false
    this.confirmLeave()
    return true
  },

  onUnload() {
    for (const stop of this.subscriptions) stop()
    // Listeners are gone by now, so nothing that happens in destroy reaches the page. The null
    // below tells a beginRoom that is still waiting to stop.
    this.ctrl?.destroy()
    this.ctrl = null
  },

  methods: {
    async beginRoom({ config, levelId, moves, flip }) {
      // An object, not a boolean: the controller asks through `enabled` later, after loadRules may
      // have changed it.
      const referee = { on: false }
      // Without markRaw `this.ctrl` would be a reactive proxy, and the comparison with the plain
      // `ctrl` after the wait would never match.
      const ctrl = markRaw(createAiGameController({
        evaluateDrawScore: () => this.analysis?.view.currentScore ?? null,
        serverReferee: { enabled: () => referee.on, saved: readAiHistory },
      }))
      this.ctrl = ctrl
      this.aiLevelId = levelId
      this.boardFlipManual = flip
      this.st = markRaw({ ...ctrl.getState(), userSide: config.userSide, levelName: config.levelRow?.name ?? '' })
      this.subscriptions = [
        ctrl.onStateChange((state) => this.applyAiState(state)),
        ctrl.onAiMoveApplied((move) => this.handleAiMoveApplied(move)),
        ctrl.onNotice(({ message }) => toast(message, { ms: noticeMs })),
        ctrl.onBoardReset(({ reason }) => this.onBoardReset(reason, flip)),
        subscribeResumed(() => this.analysis?.resumeAnalyse()),
      ]
      ctrl.bind()
      this.openAnalysis(ctrl)
      this.openSettlement(ctrl)
      void this.loadMe()
      void loadSoundSettingsFromServer().then((settings) => {
        this.soundSettings = settings
      })
      // A slow answer holds the game up for 3000 ms at most. One that comes later still switches
      // the referee and configures the controller.
      await Promise.race([this.loadRules(ctrl, referee), pause(systemClock, settingsLimitMs)])
      if (this.ctrl !== ctrl) return
      if (moves.length > 0) ctrl.resume(config, moves)
      else ctrl.start(config)
    },

    async loadRules(ctrl, referee) {
      const rules = await computerApi.loadRobotSettings()
      referee.on = rules.mm_referee === 1
      ctrl.configureRebot({ drawStep: rules.draw_step, drawMinPlies: rules.draw_min_plies, drawAiScore: rules.draw_ai_score })
    },

    applyAiState(state) {
      this.st = markRaw(state)
      this.persistAiHistory()
      if (state.sideToMove !== state.userSide) this.showAnalyse = false
      // Compared by identity, which works because both `st` and `settledOver` are raw; a proxy
      // would differ from the same plain object each time.
      if (state.gameOver && state.gameOver !== this.settledOver) {
        this.settledOver = markRaw(state.gameOver)
        this.closeOverlays()
        this.settleGame(state.gameOver)
      }
      this.analysis?.seedAnalyse()
    },

    onBoardReset(reason, flip) {
      this.clearSettle()
      this.clearHint()
      // After an undo the earlier positions still hold, so their analysis is only cut; other
      // resets discard it.
      if (reason === 'undo') this.analysis?.truncateAnalyse()
      else this.resetAnalysis()
      // A resumed game is announced as a new one first.
      if (reason === 'start') this.boardFlipManual = false
      if (reason === 'resume') this.boardFlipManual = flip
      // Saved after the flip is set. For a saved game with flip true, 'start' sets false and the
      // 'resume' that follows sets and saves true.
      this.persistAiHistory()
      this.syncBoardFromCtrl()
    },

    persistAiHistory() {
      const { ctrl, st, aiLevelId: levelId, boardFlipManual: flip } = this
      // In the setup phase a saved game must be neither overwritten nor cleared, as the room has
      // yet to resume it.
      if (!ctrl || !st || st.phase === 'setup' || this.exiting) return
      if (isLive(st)) writeAiHistory(ctrl, { levelId, flip })
      else clearAiHistory()
    },

    closeOverlays() {
      Object.assign(this, { leaveConfirmShow: false, dockConfirm: null, menuOpen: false, settingsOpen: false, showAnalyse: false })
    },

    confirmLeave() {
      if (isLive(this.st)) this.leaveConfirmShow = true
      else this.exitAiPage()
    },

    onLeaveDecision(leave) {
      this.leaveConfirmShow = false
      const { ctrl, st } = this
      if (!leave) return
      // A stalled game stays saved.
      if (ctrl && st && isLive(st) && !st.netStalled) {
        // With 5 plies the game is resigned and the page stays open; with 4 it is abandoned,
        // forgotten and left.
        if (st.movesIndex >= lostWithPlies) return void ctrl.resign(true)
        ctrl.abandon()
        // After abandon, so that a save caused by it is removed too.
        clearAiHistory()
      }
      this.exitAiPage()
    },

    // With home, setup and room on the stack and a saved game, count is 2 and 3 > 2 goes back two
    // pages. With the room alone, 1 > 1 fails and home is opened.
    exitAiPage() {
      if (this.exiting) return
      this.exiting = true
      // The setup page beneath would open a saved game at once.
      const count = isOverSetup() && readAiHistory() ? 2 : 1
      // After a reload nothing lies beneath.
      void (getPages().length > count ? goBack(count) : switchTab(homeRoute))
    },

    openSetup() {
      if (this.exiting) return
      this.exiting = true
      if (isOverSetup()) void goBack()
      else void replacePage(setupUrl).catch(navigateBackOrHome)
    },
  },
})

function isOverSetup(): boolean {
  // A prefix match, so a setup address with a query counts too. With a single page the result is
  // undefined, which the comparison turns into false.
  return getPages().at(-2)?.url.startsWith(setupUrl) === true
}

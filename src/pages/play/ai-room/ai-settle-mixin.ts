/*
 * Shows the result of a finished game beside the board and offers what can follow. settleGame
 * builds the result at once, gives a tip or toast, reports the game and shows the result only
 * after a delay. `settleWait` holds the way to cancel that delay, and clearSettle uses it when the
 * board is reset. While `settle` is set, the board gets another width and its usual fitting is
 * blocked.
 */
import { markRaw } from 'vue'
import { createAiGameSettlement } from '@/board/ai-game-objects'
import { boardColumnWidth } from '@/board/board-fit-mixin'
import { settleBoardWidth } from '@/board/settle-board-width'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { pageMixin, replacePage } from '@/kit/pages'
import type { AiGameOver } from '@/services/ai/ai-game'
import type { AiGameController } from '@/services/ai/ai-game-controller'
import type { AiGameSettlement } from '@/services/ai/ai-game-settlement'
import type { LocalSettle } from '@/services/play/settle-view'
import { handoffToReport } from '@/utils/handoff'
import type { AiRoomPage } from './ai-room-page'

/** The board stays alone with its last position before the result comes. */
const resultDelayMs = 1000

export interface AiSettle {
  settlement: AiGameSettlement | null
  /** The result while it shows. */
  settle: LocalSettle | null
  settleWait: (() => void) | null
  boardColWidth(): number
  stageFitBlocked(): boolean
  openSettlement(game: AiGameController): void
  settleGame(over: AiGameOver): void
  clearSettle(): void
  onSettleRematch(): void
  onSettleReview(): void
}

export const aiSettleMixin = pageMixin<AiRoomPage, AiSettle>({
  data: () => ({ settlement: null, settle: null, settleWait: null }),

  watch: {
    // boardColWidth depends on `settle`, so the board must be measured again whenever the result
    // comes or goes.
    settle() {
      this.recomputeBoardSize()
    },
  },

  onUnload() {
    this.settleWait?.()
  },

  methods: {
    boardColWidth() {
      return this.settle ? settleBoardWidth() : boardColumnWidth(this.boardColReserve, this.stageCapW)
    },

    stageFitBlocked() {
      return this.settle !== null
    },

    openSettlement(game) {
      this.settlement = markRaw(createAiGameSettlement(game))
    },

    settleGame({ reason }) {
      const { settlement } = this
      if (!settlement) return
      const { settle, tipKind } = settlement.buildSettle(this.me)
      this.gameTips?.clear()
      if (tipKind === 'gameCheckmate' || tipKind === 'gameStalemate') this.showGameTip(tipKind)
      else if (reason) toast(`棋局结束 ${reason}`, { ms: resultDelayMs })
      // Ends an earlier wait, so that two results can't follow each other.
      this.settleWait?.()
      this.settleWait = systemClock.after(resultDelayMs, () => {
        // Once more, because the user may have opened a menu or a question during the delay.
        this.closeOverlays()
        this.settle = settle
      })
      void settlement.reportGame(this.aiLevelId)
    },

    clearSettle() {
      // Without this a result still on its way would appear over the next game.
      this.settleWait?.()
      this.settle = null
      this.settlement?.reset()
    },

    onSettleRematch() {
      this.settle = null
      this.ctrl?.restart()
    },

    onSettleReview() {
      // With no moves there is nothing to report on.
      if (!this.settlement || !this.movesIndex) return
      handoffToReport(this.settlement.reviewHandoff(this.me.nickname))
      // Set before the page is replaced, so that no other way out starts meanwhile; a failure
      // takes it back and the room stays usable.
      this.exiting = true
      void replacePage('/pages/analyse/report').catch(() => {
        this.exiting = false
        toast('网络未连接，请检查网络后重试')
      })
    },
  },
})

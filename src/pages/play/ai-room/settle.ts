/*
 * Handles the end of a game against the computer. The first state that carries a new `gameOver`
 * builds the result, gives a tip or toast, starts the delay after which `settle` is shown, and
 * reports the game. A reset of the board cancels the delay and clears the result, which makes room
 * for a rematch. Sharing and review read from the same settlement.
 */
import { onScopeDispose, proxyRefs, shallowRef } from 'vue'
import type { BoardPlay } from '@/board/board-play'
import type { AiGame } from '@/components/play/ai-game'
import { createAiGameSettlement } from '@/components/play/ai-game-parts'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { ratingPrompt, shareSheet } from '@/page-services'
import { noteGuestGame } from '@/platform/auth/guest-prompts'
import type { AiGameOver } from '@/services/ai/ai-game'
import type { LocalSettle, SettlePlayer } from '@/services/play/result/settle-view'
import { handoffToReport } from '@/utils/handoff'
import { appDisplayName } from '@/utils/product'
import type { Leaving } from './leaving'

/** The board stays alone with its last position before the result comes. */
const resultDelayMs = 1200

interface Neighbours {
  play: BoardPlay
  leaving: Leaving
  me: SettlePlayer
  levelId(): number
}

/** The end of a game: its tip, its result, its record, and what can follow. */
export function useAiSettle(game: AiGame, { play, leaving, me, levelId }: Neighbours) {
  const { ctrl } = game
  const settlement = createAiGameSettlement(ctrl)
  const settle = shallowRef<LocalSettle | null>(null)
  // The end that was dealt with last. States that repeat the same object are skipped, so a game is
  // reported once.
  let settled: AiGameOver | null = null
  // Does nothing until a delay has been started, so it can be called at any time.
  let stopWaiting = () => {}

  ctrl.onStateChange(({ gameOver }) => {
    if (!gameOver || gameOver === settled) return
    settled = gameOver
    const { settle: result, tipKind } = settlement.buildSettle(me)
    if (tipKind === 'gameCheckmate' || tipKind === 'gameStalemate') play.showGameTip(tipKind)
    else if (gameOver.reason) toast(`棋局结束 ${gameOver.reason}`, { ms: resultDelayMs })
    stopWaiting()
    // The result was built above, when the game ended; only its showing is delayed.
    stopWaiting = systemClock.after(resultDelayMs, () => void (settle.value = result))
    void settlement.reportGame(levelId())
    ratingPrompt.noteWin(gameOver.userWin === true)
    noteGuestGame(systemClock)
  })
  // The wait is stopped first, otherwise the old result could appear over the new game.
  ctrl.onBoardReset(() => {
    stopWaiting()
    settle.value = null
    settlement.reset()
  })
  // Keeps the timer from firing after the page's scope is gone.
  onScopeDispose(() => stopWaiting())

  return proxyRefs({
    settle,
    view: settlement.view,
    rematch: () => ctrl.restart(),
    share(): void {
      // Left out of the shared data when the settlement has no id for the game.
      const chessid = settlement.view.aiChessid
      shareSheet.shareWithFallback({ type: 'man_machine', ...(chessid && { chessid }) }, { title: `${appDisplayName} · 人机对弈` })
    },
    async review(): Promise<void> {
      if (game.state.movesIndex === 0) return
      handoffToReport(settlement.reviewHandoff(me.nickname))
      // goOnTo gives false when the report page can't be opened; the user stays in the room and is
      // told.
      if (!(await leaving.goOnTo('/pages/analyse/report'))) toast('网络未连接，请检查网络后重试')
    },
  })
}

import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import type { BoardPlay } from '@/board/board-play'
import type { AiGame } from '@/components/play/ai-game'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { shareSheet } from '@/page-services'
import type { AiGameOver, AiGameState } from '@/services/ai/ai-game'
import type { buildLocalSettleView, LocalSettle } from '@/services/play/result/settle-view'
import { navigatePage } from '@/utils/navigation'
import { appDisplayName } from '@/utils/product'
import type { PracticeSave } from './practice-save'

/** The board is seen with its last position before the result comes. */
const delayMs = 1000

interface Neighbours {
  play: Pick<BoardPlay, 'showGameTip'>
  saved: PracticeSave
  /** Once for each game that has ended: what there is to say about it. */
  onEnd(over: AiGameOver, state: AiGameState): ReturnType<typeof buildLocalSettleView>
}

export type PracticeResult = ReturnType<typeof usePracticeResult>

/** The result of a practised game, which is saved at once, and what can follow. */
export function usePracticeResult({ ctrl }: Pick<AiGame, 'ctrl'>, { play, saved, onEnd }: Neighbours) {
  /** Until the board is set up anew. */
  const ended = shallowRef<LocalSettle | null>(null)
  const isClosed = ref(false)
  const settle = computed(() => (isClosed.value ? null : ended.value))
  let settled: AiGameOver | null = null
  let stopWaiting = () => {}

  function schedule(next: LocalSettle): void {
    stopWaiting()
    stopWaiting = systemClock.after(delayMs, () => {
      ended.value = next
      isClosed.value = false
    })
  }

  function close(): void {
    stopWaiting()
    isClosed.value = true
  }

  function forget(): void {
    stopWaiting()
    ended.value = null
  }

  ctrl.onStateChange((state) => {
    const { gameOver } = state
    if (!gameOver || gameOver === settled) return
    settled = gameOver
    const { settle: result, tipKind } = onEnd(gameOver, state)
    if (tipKind === 'gameCheckmate' || tipKind === 'gameStalemate') play.showGameTip(tipKind)
    else if (gameOver.reason) toast(`棋局结束 ${gameOver.reason}`, { ms: delayMs })
    schedule(result)
    void saved.save()
  })
  ctrl.onBoardReset(forget)
  onScopeDispose(() => stopWaiting())

  return proxyRefs({
    ended,
    /** The same while it is shown: whoever closes it sees the board. */
    settle,
    schedule,
    close,
    rematch: () => ctrl.restart(),
    share: () => shareSheet.shareWithFallback({ type: 'index_vsko' }, { title: appDisplayName }),
    async review(): Promise<void> {
      const shown = settle.value
      const chessid = await saved.save()
      // The user has gone on to another game meanwhile.
      if (settle.value !== shown) return
      if (chessid) void navigatePage(`/pages/manual/detail?chessid=${chessid}`)
      else toast('棋谱保存中，请稍后再试')
    },
  })
}

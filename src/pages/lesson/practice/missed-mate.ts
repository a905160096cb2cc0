import { onScopeDispose } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { systemClock } from '@/core/clock'
import { userMoveCount } from '@/rules/endings/puzzle'
import { isLive } from '@/services/ai/ai-game'
import { queueModal } from '@/utils/modal-queue'

/** The last move is seen on the board first. */
const delayMs = 800

const counts = ['一', '两', '三', '四', '五', '六', '七', '八', '九']

/** In how many moves the task wants a mate, as its title says; 0 where it doesn't. */
function movesToMate(title: string): number {
  return counts.findIndex((count) => title.includes(`${count}步杀`)) + 1
}

/** Says once in each game that the mate hasn't come in time: whoever likes plays on. */
export function useMissedMate({ ctrl }: { ctrl: Pick<AiGame['ctrl'], 'onStateChange' | 'onBoardReset' | 'restart'> }, task: { readonly title: string }): void {
  let isSaid = false
  let stopWaiting = () => {}

  async function ask(moves: number): Promise<void> {
    const isAgain = await queueModal({ title: '没有杀成', content: `${counts[moves - 1]}步之内没有将死对方`, cancelText: '接着下', confirmText: '重来' })
    if (isAgain) ctrl.restart()
  }

  ctrl.onStateChange((state) => {
    if (!isLive(state)) stopWaiting()
    const wanted = movesToMate(task.title)
    // A move that mates has ended the game in the same change.
    const isMissed = wanted > 0 && isLive(state) && userMoveCount(state.moves) >= wanted
    if (isSaid || !isMissed) return
    isSaid = true
    stopWaiting = systemClock.after(delayMs, () => void ask(wanted))
  })
  ctrl.onBoardReset(({ reason }) => {
    stopWaiting()
    if (reason === 'start') isSaid = false
  })
  onScopeDispose(() => stopWaiting())
}

/*
 * Plays tips in turn: push() starts the first, and each tip's end brings up the next. Non-empty
 * timers mean a tip is on screen; push() and clear() go by that.
 */
import { systemClock, type Clock } from '@/core/clock'
import type { GameSoundName } from '@/services/sound/sound-player'

const voiceDelayMs = 200
const shownMs = 1000
const mostWaiting = 3

interface GameTipActions {
  show(kind: GameSoundName): void
  hide(): void
  sound(kind: GameSoundName): void
}

export interface GameTipQueue {
  push(kind: GameSoundName): void
  clear(): void
}

/** Shows the tips of a game one after the other, each with its voice; the oldest of too many is left out. */
export function createGameTipQueue(actions: GameTipActions, clock: Clock = systemClock): GameTipQueue {
  let waiting: GameSoundName[] = []
  let timers: (() => void)[] = []

  function showNext(): void {
    const kind = waiting.shift()
    // Emptied before the check, so that after the last tip the next push() shows at once.
    timers = []
    if (!kind) return
    actions.show(kind)
    timers = [
      clock.after(voiceDelayMs, () => actions.sound(kind)),
      clock.after(shownMs, () => {
        actions.hide()
        showNext()
      }),
    ]
  }

  return {
    push(kind) {
      waiting = [...waiting, kind].slice(-mostWaiting)
      if (timers.length === 0) showNext()
    },
    clear() {
      for (const cancel of timers) cancel()
      // The cancelled timer would have hidden the tip.
      if (timers.length > 0) actions.hide()
      waiting = []
      timers = []
    },
  }
}

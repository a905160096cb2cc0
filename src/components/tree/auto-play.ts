import { proxyRefs } from 'vue'
import type { TreeGame } from './move-tree'
import { useTicker } from './ticker'

const stepMs = 1000

/**
 * Goes through the line on screen by itself, up to its end, of which `onEnd` hears. A fork is an end too, unless it waits
 * there until the user has gone on.
 */
export function useAutoPlay(game: TreeGame, onEnd?: () => void, atForks: 'end' | 'wait' = 'end') {
  const { playing, start, stop } = useTicker(stepMs, () => {
    if (game.tree.next().advanced || (atForks === 'wait' && game.state.branchCount > 1)) return
    stop()
    onEnd?.()
  })

  return proxyRefs({
    playing,
    stop,
    /** False at the end of the line. */
    start(): boolean {
      stop()
      const { stepIndex, maxStep } = game.state
      if (stepIndex < maxStep) start()
      return stepIndex < maxStep
    },
  })
}

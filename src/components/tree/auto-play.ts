import { onScopeDispose, proxyRefs, ref } from 'vue'
import { onPage } from '@/kit/pages'
import type { TreeGame } from './move-tree'

const stepMs = 1000

/** Goes through the line on screen by itself, up to its end or a fork; `onEnd` hears of that. It may also wait at forks until the user has gone on. */
export function useAutoPlay(game: TreeGame, onEnd?: () => void, atForks: 'end' | 'wait' = 'end') {
  const playing = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop(): void {
    clearInterval(timer)
    playing.value = false
  }

  function step(): void {
    if (game.tree.next().advanced || (atForks === 'wait' && game.state.branchCount > 1)) return
    stop()
    onEnd?.()
  }

  onPage({ onHide: stop })
  onScopeDispose(stop)

  return proxyRefs({
    playing,
    stop,
    /** False at the end of the line. */
    start(): boolean {
      stop()
      const { stepIndex, maxStep } = game.state
      if (stepIndex >= maxStep) return false
      playing.value = true
      timer = setInterval(step, stepMs)
      return true
    },
  })
}

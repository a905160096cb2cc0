import { onScopeDispose, proxyRefs, ref } from 'vue'
import { onPage } from '@/kit/pages'
import type { TreeGame } from './move-tree'

const stepMs = 1000

/** Goes through the line on screen by itself, up to its end or a fork; `onEnd` hears of that. */
export function useAutoPlay(game: TreeGame, onEnd?: () => void) {
  const playing = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop(): void {
    clearInterval(timer)
    playing.value = false
  }

  function step(): void {
    if (game.tree.next().advanced) return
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

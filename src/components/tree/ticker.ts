import { onScopeDispose, ref } from 'vue'
import { onPage } from '@/kit/pages'

/** Does a step again and again until it is stopped, at the latest when its page is left. */
export function useTicker(stepMs: number, step: () => void) {
  const playing = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop(): void {
    clearInterval(timer)
    playing.value = false
  }

  onPage({ onHide: stop })
  onScopeDispose(stop)

  return {
    playing,
    stop,
    start(): void {
      stop()
      playing.value = true
      timer = setInterval(step, stepMs)
    },
  }
}

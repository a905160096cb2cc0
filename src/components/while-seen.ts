import { onScopeDispose } from 'vue'
import { systemClock } from '@/core/clock'
import { onPage } from '@/kit/pages'

/** Asks again and again while the page is seen, each time so long after the last answer. */
export function useWhileSeen(ms: number, ask: () => Promise<unknown>): void {
  let isShown = false
  let cancelNext = () => {}

  function wait(): void {
    cancelNext()
    cancelNext = systemClock.after(ms, async () => {
      await ask()
      if (isShown) wait()
    })
  }

  function stop(): void {
    isShown = false
    cancelNext()
  }

  onPage({
    onShow() {
      isShown = true
      wait()
    },
    onHide: stop,
  })
  onScopeDispose(stop)
}

import { effectScope, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { joined } from '@/core/late'
import { openViews, tabView } from './page-stack'

const restMs = 1500
/** Hands, and the app that goes or comes back. */
const signs = ['pointerdown', 'touchmove', 'wheel', 'keydown', 'visibilitychange'] as const

/** When the user may be spoken to: he looks at a tab page with nothing over it, and has touched nothing for a while. */
export const userAtRest = joined(() => new Promise<void>((resolve) => {
  const scope = effectScope(true)
  const heard = new AbortController()
  let stop = () => {}
  function wait() {
    stop()
    if (isFree() && !document.hidden) stop = systemClock.after(restMs, end)
  }
  function end() {
    scope.stop()
    heard.abort()
    resolve()
  }
  for (const event of signs) window.addEventListener(event, wait, { capture: true, passive: true, signal: heard.signal })
  scope.run(() => watch(isFree, wait, { immediate: true }))
}))

function isFree(): boolean {
  const top = openViews().at(-1)
  return top !== undefined && tabView(top.page.route) === top && !top.popups.any
}

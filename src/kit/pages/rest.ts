import { effectScope, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { joined } from '@/core/late'
import { openViews, tabView } from './page-stack'

const restMs = 1500
const touches = ['pointerdown', 'touchmove', 'wheel', 'keydown'] as const

/** When the user may be spoken to: he looks at a tab page with nothing over it, and has touched nothing for a while. */
export const userAtRest = joined(() => new Promise<void>((resolve) => {
  const scope = effectScope(true)
  const touched = new AbortController()
  let stop = () => {}
  function wait() {
    stop()
    if (isFree()) stop = systemClock.after(restMs, end)
  }
  function end() {
    scope.stop()
    touched.abort()
    resolve()
  }
  for (const event of touches) window.addEventListener(event, wait, { capture: true, passive: true, signal: touched.signal })
  scope.run(() => watch(isFree, wait, { immediate: true }))
}))

function isFree(): boolean {
  const top = openViews().at(-1)
  return top !== undefined && tabView(top.page.route) === top && !top.popups.any
}

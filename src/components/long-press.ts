import { onScopeDispose } from 'vue'
import { spendTouch } from '@/kit/pages'

const pressMs = 500
/** A finger never lies quite still. */
const slop = 8

/** Listeners for an element that hears when a finger rests on it. */
export function useLongPress(act: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let from = { x: 0, y: 0 }
  const stop = () => clearTimeout(timer)
  const rest = () => {
    spendTouch()
    act()
  }
  onScopeDispose(stop)
  return {
    pointerdown({ clientX, clientY, isPrimary }: PointerEvent) {
      stop()
      from = { x: clientX, y: clientY }
      if (isPrimary) timer = setTimeout(rest, pressMs)
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - from.x, clientY - from.y) > slop) stop()
    },
    pointerup: stop,
    pointercancel: stop,
  }
}

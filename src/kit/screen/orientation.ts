import { shallowRef } from 'vue'
import { phone } from '@/kit/phone'
import { onResize } from './area'

/** A phone is held sideways while the app stands upright. */
export const heldSideways = shallowRef(false)

let wantsLandscape = false

/** Where the platform won't lock, a phone held sideways is asked to turn back, unless `landscape` is wanted just now. */
export function lockOrientation(landscape: boolean): void {
  if (typeof screen === 'undefined') return
  wantsLandscape = landscape
  if (phone) phone.lockOrientation(landscape)
  else screen.orientation?.lock?.(landscape ? 'landscape-primary' : 'portrait-primary').catch(() => undefined)
  look()
}

/** A low window of a computer is no phone, and a soft keyboard doesn't turn one. */
function look(): void {
  const isSmall = Math.min(screen.width, screen.height) < 500
  const sideways = window.innerWidth > window.innerHeight && !screen.orientation?.type.startsWith('portrait')
  heldSideways.value = isSmall && sideways && !wantsLandscape
}

export function watchOrientation(): void {
  look()
  onResize(look)
  screen.orientation?.addEventListener('change', look)
}

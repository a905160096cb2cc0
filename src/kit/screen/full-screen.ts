import { phone } from '@/kit/phone'
import { appArea } from './area'
import { lockOrientation } from './orientation'

/** Ends what is running; null while the app stands in its own place. */
let leave: (() => void) | null = null

/**
 * The app's area fills the window, and the window the screen where the browser allows it. Pages keep the width that
 * they had: whatever wants the room takes it with `position: fixed`. `onLeft`: the user has left by the browser's own way.
 */
export function enterFullScreen(onLeft: () => void): void {
  const root = document.documentElement
  root.style.setProperty('--kit-width', `${appArea()?.clientWidth ?? 0}px`)
  root.classList.add('kit-full')
  lockOrientation(true)
  const follow = () => {
    // Only a document that fills the screen may turn it.
    if (document.fullscreenElement) return lockOrientation(true)
    leaveFullScreen()
    onLeft()
  }
  if (phone) phone.fillScreen(true)
  else {
    document.addEventListener('fullscreenchange', follow)
    root.requestFullscreen?.({ navigationUI: 'hide' }).catch(() => undefined)
  }
  leave = () => {
    document.removeEventListener('fullscreenchange', follow)
    root.style.removeProperty('--kit-width')
    root.classList.remove('kit-full')
    lockOrientation(false)
    phone?.fillScreen(false)
    if (document.fullscreenElement) document.exitFullscreen().catch(() => undefined)
  }
}

export function leaveFullScreen(): void {
  leave?.()
  leave = null
}

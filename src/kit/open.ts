import { createVNode, render } from 'vue'
import { device } from './device'
import DialogLayer from './dialogs/DialogLayer.vue'
import { deliverPush, type PushMessage } from './events'
import { appArea, reportResize } from './screen/area'
import { reportKeyboard, watchKeyboard } from './screen/keyboard'
import './kit.css'
import { watchNetwork } from './network-state'
import { watchOrientation } from './screen/orientation'

declare global {
  interface Window {
    /** Lets a test play the phone. */
    kit?: {
      /** Opens a soft keyboard of this height over the page; 0 closes it. */
      keyboard(height: number): void
      push(message: PushMessage): void
    }
  }
}

/**
 * Awaited before anything else runs: from then on stored values and device facts can be read. What `isPassing` the app
 * can do without when the phone has emptied its web view.
 */
export async function openKit(isPassing: (key: string) => boolean = () => false): Promise<void> {
  window.addEventListener('resize', reportResize)
  // Builds for browsers leave out the phone's half.
  if ((__TEST_HOOKS__ || import.meta.env.VITE_SERVICE) && device.runtime === 'app') await import('./phone/open').then(({ openPhone }) => openPhone(isPassing))
  else watchKeyboard()
  watchNetwork()
  watchOrientation()
  if (__TEST_HOOKS__) window.kit = { keyboard: reportKeyboard, push: deliverPush }
}

/** When the first page has been seen: what is said before waits for it. */
export function openDialogs(): void {
  const layer = document.createElement('div')
  appArea()?.append(layer)
  render(createVNode(DialogLayer), layer)
}

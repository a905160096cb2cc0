import { createVNode, render } from 'vue'
import { appArea, reportResize } from './area'
import DialogLayer from './dialogs/DialogLayer.vue'
import { deliverPush, type PushMessage } from './events'
import { reportKeyboard, watchKeyboard } from './keyboard'
import './kit.css'
import { watchNetwork } from './network-state'
import { watchOrientation } from './orientation'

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

/** Awaited before anything else runs: from then on stored values and device facts can be read. */
export async function openKit(): Promise<void> {
  window.addEventListener('resize', reportResize)
  watchKeyboard()
  watchNetwork()
  watchOrientation()
  if (__TEST_HOOKS__) window.kit = { keyboard: reportKeyboard, push: deliverPush }
  const layer = document.createElement('div')
  appArea()?.append(layer)
  render(createVNode(DialogLayer), layer)
}

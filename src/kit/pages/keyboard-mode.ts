import type { ComponentPublicInstance } from 'vue'
import { reportResize } from '../area'
import { viewOf } from './page-view'

/** Whether the page of this component ends above the soft keyboard or stays as it is. */
export function setKeyboardMode(component: ComponentPublicInstance, mode: 'resize' | 'nothing'): void {
  const view = viewOf(component)
  if (!view || view.box.dataset.keyboard === mode) return
  view.box.dataset.keyboard = mode
  reportResize()
}

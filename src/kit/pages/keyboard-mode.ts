import { reportResize } from '@/kit/screen/area'
import type { Page } from './page'
import { viewOf } from './page-view'

/** Whether the page ends above the soft keyboard or stays as it is. */
export function setKeyboardMode(page: Page, mode: 'resize' | 'nothing'): void {
  const view = viewOf(page)
  if (!view || view.box.dataset.keyboard === mode) return
  view.box.dataset.keyboard = mode
  reportResize()
}

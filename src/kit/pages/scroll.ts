import type { Page } from './page'
import { viewOf } from './page-view'

const running = new WeakMap<Element, number>()

/** Scrolls the page to a height in px, or until the element of this selector is at the top. */
export function scrollPage(page: Page, to: number | string, ms = 300): void {
  const scroller = viewOf(page)?.scroller
  const target = scroller && (typeof to === 'number' ? to : topOf(scroller, to))
  if (!scroller || target === null || target === undefined) return
  const from = scroller.scrollTop
  const begin = performance.now()
  cancelAnimationFrame(running.get(scroller) ?? 0)
  const step = (now: number) => {
    const part = ms > 0 ? Math.min(1, Math.max(0, now - begin) / ms) : 1
    scroller.scrollTop = from + (target - from) * (1 - (1 - part) ** 3)
    if (part < 1) running.set(scroller, requestAnimationFrame(step))
  }
  step(begin)
}

/** How far the first element of this selector is below the page's upper edge now; null without one. */
export function topOnPage(page: Page, selector: string): number | null {
  const box = viewOf(page)?.box
  const element = box?.querySelector(selector)
  return box && element ? element.getBoundingClientRect().top - box.getBoundingClientRect().top : null
}

function topOf(scroller: Element, selector: string): number | null {
  const element = scroller.querySelector(selector)
  return element && element.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop
}

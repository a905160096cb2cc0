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

/** How far down on the page the element of this selector begins; null when there is none. */
export function depthOnPage(page: Page, selector: string): number | null {
  const scroller = viewOf(page)?.scroller
  return scroller ? topOf(scroller, selector) : null
}

/** Nothing more comes from below. */
export function isAtPageEnd(page: Page): boolean {
  const scroller = viewOf(page)?.scroller
  return scroller ? scroller.scrollTop + scroller.clientHeight >= scroller.scrollHeight - 1 : false
}

function topOf(scroller: Element, selector: string): number | null {
  const element = scroller.querySelector(selector)
  return element && element.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop
}

import type { ObjectDirective } from 'vue'
import { scrollerOf } from '@/kit/screen/visible'

/**
 * On tabs that scroll with a page, with the one that is shown: another one leaves them where they are, however little it
 * holds, and begins right below them. What scrolls lies in one element.
 */
export const vTabsStay: ObjectDirective<HTMLElement, unknown> = {
  // What they show is still the old one.
  beforeUpdate(tabs, { value, oldValue }) {
    const scroller = scrollerOf(tabs)
    const page = scroller?.firstElementChild
    const shown = tabs.nextElementSibling
    if (value === oldValue || !scroller?.scrollTop || !(page instanceof HTMLElement) || !shown) return
    const hidden = tabs.getBoundingClientRect().bottom - shown.getBoundingClientRect().top
    const top = scroller.scrollTop - Math.max(0, hidden)
    page.style.minHeight = `${top + scroller.clientHeight}px`
    scroller.scrollTop = top
  },
}

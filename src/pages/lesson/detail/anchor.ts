import { nextTick, onScopeDispose, type Ref } from 'vue'
import { scrollPage, usePage } from '@/kit/pages'

const tabsHeight = 44
/** Between the tabs and what is shown. */
const air = 8
const retryMs = 300

/**
 * Brings a chapter or a section to just below the page's tabs, which stand `tabTop` px from the top. A section that is in
 * sight between them and the foot stays where it is.
 */
export function useAnchor(tabTop: () => number, foot: Readonly<Ref<HTMLElement | null>>) {
  const page = usePage()
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  async function scrollTo(id: string, again = true): Promise<void> {
    clearTimeout(timer)
    await nextTick()
    const scroller = foot.value?.closest('.kit-scroller')
    const row = scroller?.querySelector(`#${CSS.escape(id)}`)
    if (foot.value && scroller && row) show(row, scroller, foot.value.getBoundingClientRect().top)
    else if (again) timer = setTimeout(() => void scrollTo(id, false), retryMs)
  }

  function show(row: Element, scroller: Element, sightEnd: number): void {
    const { scrollTop, scrollHeight, clientHeight } = scroller
    const sightTop = scroller.getBoundingClientRect().top + tabTop() + tabsHeight
    const { top, bottom } = row.getBoundingClientRect()
    // Of a chapter one wants to see what is in it, too.
    if (row.id.startsWith('ldsec-') && top >= sightTop && bottom <= sightEnd) return

    const depthOf = (one: Element) => Math.max(0, scrollTop + one.getBoundingClientRect().top - sightTop - air)
    const end = scrollHeight - clientHeight
    if (depthOf(row) <= end) return scrollPage(page, depthOf(row))
    // The page ends before that: the tabs cut no row, unless the last one needs the room.
    const whole = [...scroller.querySelectorAll('[id^="ldch-"], [id^="ldsec-"]')].map(depthOf).filter((depth) => depth <= end).at(-1) ?? 0
    scrollPage(page, bottom + scrollTop - whole <= sightEnd ? whole : end)
  }

  return (id: string) => void scrollTo(id)
}

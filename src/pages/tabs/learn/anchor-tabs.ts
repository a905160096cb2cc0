import { proxyRefs, ref } from 'vue'
import { depthOnPage, isAtPageEnd, onPage, scrollPage, usePage } from '@/kit/pages'
import { safeTop } from '@/utils/safe-top'

interface AnchorTab {
  /** Of the heading's element. */
  id: string
}

/** The page's bar, and the tabs below it. */
const barsHeight = 88
/** A heading counts as reached while the last of what stands above it still goes. */
const reach = 32
/** A chosen tab stays chosen while the page moves there. */
const holdMs = 900

/** Tabs that jump to the sections of a long page and follow it while it scrolls; they show once the first section is passed. */
export function useAnchorTabs(tabs: () => readonly AnchorTab[]) {
  const page = usePage()
  const active = ref(0)
  const barShown = ref(false)
  let scrolled = 0
  let heldUntil = 0
  let frame = 0

  const depthOf = ({ id }: AnchorTab) => depthOnPage(page, `#${CSS.escape(id)}`) ?? Infinity

  function follow(): void {
    frame = 0
    const line = scrolled + safeTop.value + barsHeight
    const tops = tabs().map(depthOf)
    barShown.value = (tops[0] ?? Infinity) <= line
    if (performance.now() < heldUntil) return
    // The last section may be too short to come that far up.
    const reached = isAtPageEnd(page) ? tops : tops.filter((top) => top <= line + reach)
    active.value = Math.max(0, reached.length - 1)
  }

  onPage({
    onPageScroll({ scrollTop }) {
      scrolled = scrollTop
      frame ||= requestAnimationFrame(follow)
    },
  })

  function choose(index: number): void {
    const tab = tabs()[index]
    const top = tab ? depthOf(tab) : Infinity
    if (top === Infinity) return
    active.value = index
    heldUntil = performance.now() + holdMs
    scrollPage(page, Math.max(0, top - safeTop.value - barsHeight))
  }

  return proxyRefs({ active, barShown, choose })
}

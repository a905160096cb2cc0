import { nextTick, onScopeDispose } from 'vue'
import { depthOnPage, scrollPage, usePage } from '@/kit/pages'

/** The tabs and a little air. */
const keptFree = 44 + 8
const retryMs = 300

/** Brings an element of the page to just below its tabs, which stand `tabTop` px from the top. */
export function useAnchor(tabTop: () => number) {
  const page = usePage()
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  async function scrollTo(id: string, again = true): Promise<void> {
    clearTimeout(timer)
    await nextTick()
    const depth = depthOnPage(page, `#${CSS.escape(id)}`)
    if (depth !== null) scrollPage(page, Math.max(0, depth - tabTop() - keptFree))
    else if (again) timer = setTimeout(() => void scrollTo(id, false), retryMs)
  }

  return (id: string) => void scrollTo(id)
}

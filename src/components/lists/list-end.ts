import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'
import { watchVisible } from '@/kit/screen/visible'
import type { PagedList } from '@/utils/paged-list'

/** The next page is on its way before the user gets there. */
const endDistance = 200

/** Loads a list on while the user nears its end; null: none is shown. */
export function useListEnd(scroller: Readonly<Ref<Element | null>>, end: Readonly<Ref<Element | null>>, shown: () => PagedList<unknown> | null): void {
  let leave = () => {}

  /** Told at once as well: a page that doesn't fill the screen can't be scrolled to its end. */
  function watchEnd(): void {
    leave()
    if (!scroller.value || !end.value) return
    leave = watchVisible(end.value, { root: scroller.value, margin: endDistance }, (visible) => {
      const list = shown()
      // Also after a page of which nothing is shown; but never before the page has asked for the first one.
      if (visible && list && !list.error && (list.list.length > 0 || list.page > 1)) void list.load()
    })
  }

  watch(() => [shown(), shown()?.loading], watchEnd, { flush: 'post' })
  onMounted(watchEnd)
  onBeforeUnmount(() => leave())
}

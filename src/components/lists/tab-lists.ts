import { computed, proxyRefs, ref, watch } from 'vue'
import { usePagedList, type ListPage, type PagedList } from '@/utils/paged-list'

/** A list behind each tab, loaded when it is first shown and kept from then on. */
export function useTabLists<Key extends string | number, Row>(
  keys: readonly Key[], first: Key, load: (tab: Key, page: number) => Promise<ListPage<Row>>,
) {
  const tab = ref(first)
  const lists = new Map<unknown, PagedList<Row>>(keys.map((key) => [key, usePagedList((page) => load(key, page))]))
  const shown = computed(() => lists.get(tab.value)!)

  function loadShown(): void {
    const list = shown.value
    if (list.list.length === 0 && !list.finished) void list.load()
  }
  watch(tab, loadShown)

  return proxyRefs({
    tab,
    shown,
    loadShown,
    /** For somebody else than before. */
    loadAnew(): void {
      for (const list of lists.values()) list.reset()
      loadShown()
    },
  })
}

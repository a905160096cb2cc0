import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { PagedList } from '@/utils/paged-list'

export type Ticks = ReturnType<typeof useTicks>

/** A list's edit mode, in which its rows can be ticked; those with the same key are ticked together. */
export function useTicks<Row>(list: Pick<PagedList<Row>, 'list'>, keyOf: (row: Row) => string) {
  const isEdit = ref(false)
  const selected = shallowRef<ReadonlySet<string>>(new Set())
  const keys = computed(() => [...new Set(list.list.map(keyOf))])
  /** In the order of the list; what has left it doesn't count. */
  const ticked = computed(() => keys.value.filter((key) => selected.value.has(key)))
  const allChecked = computed(() => ticked.value.length > 0 && ticked.value.length === keys.value.length)

  function leave(): void {
    isEdit.value = false
    selected.value = new Set()
  }

  return proxyRefs({
    isEdit,
    selected,
    ticked,
    allChecked,
    leave,
    toggleEdit(): void {
      if (isEdit.value) leave()
      else isEdit.value = list.list.length > 0
    },
    toggleAll(): void {
      selected.value = new Set(allChecked.value ? [] : keys.value)
    },
    toggle(key: string): void {
      const next = new Set(selected.value)
      if (!next.delete(key)) next.add(key)
      selected.value = next
    },
  })
}

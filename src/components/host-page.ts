import { computed, getCurrentInstance, type ComputedRef } from 'vue'
import { getPages, pageOf } from '@/kit/pages'

/** For views that every open page carries: true while the page of this one is the page on top. */
export function useHostPage(): ComputedRef<boolean> {
  const view = getCurrentInstance()?.proxy
  const page = view ? pageOf(view) : null
  return computed(() => !page || getPages().at(-1) === page)
}

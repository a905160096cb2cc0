import { computed, onUnmounted, shallowReactive, type ComputedRef } from 'vue'
import { usePage, type Page } from '@/kit/pages'
import { isTopPage } from '@/utils/navigation'

/** For views that every open page carries: true while the page of this one is the page on top. */
export function useHostPage(): ComputedRef<boolean> {
  const page = usePage()
  return computed(() => isTopPage(page))
}

const carriers = shallowReactive<{ page: Page }[]>([])

/** For views that come with each bar, on pages that may have two: true for the first one there. */
export function useFirstOnPage(): ComputedRef<boolean> {
  const carrier = { page: usePage() }
  carriers.push(carrier)
  onUnmounted(() => carriers.splice(carriers.indexOf(carrier), 1))
  return computed(() => carriers.find(({ page }) => page === carrier.page) === carrier)
}

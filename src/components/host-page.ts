import { computed, getCurrentInstance, onUnmounted, shallowReactive, type ComputedRef } from 'vue'
import { pageOf, type Page } from '@/kit/pages'
import { isTopPage } from '@/utils/navigation'

/** For views that every open page carries: true while the page of this one is the page on top. */
export function useHostPage(): ComputedRef<boolean> {
  const page = pageOfView()
  return computed(() => isTopPage(page))
}

const carriers = shallowReactive<{ page: Page | null }[]>([])

/** For views that come with each bar, on pages that may have two: true for the first one there. */
export function useFirstOnPage(): ComputedRef<boolean> {
  const carrier = { page: pageOfView() }
  carriers.push(carrier)
  onUnmounted(() => carriers.splice(carriers.indexOf(carrier), 1))
  return computed(() => carriers.find(({ page }) => page === carrier.page) === carrier)
}

function pageOfView(): Page | null {
  const view = getCurrentInstance()?.proxy
  return view ? pageOf(view) : null
}

import { shallowRef } from 'vue'
import type { Page } from '../pages/page'
import { getPages } from '../pages/page-stack'

interface Loading {
  text: string
  mask: boolean
  /** It stands over this one alone, and goes with it; without one over whatever comes. */
  page: Page | undefined
}

export const shownLoading = shallowRef<Loading | null>(null)

/** One for the whole app: showing again replaces the text. `mask` keeps taps off everything. */
export function showLoading(text: string, mask = false): void {
  shownLoading.value = { text, mask, page: getPages().at(-1) }
}

export function hideLoading(): void {
  shownLoading.value = null
}

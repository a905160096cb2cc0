import { shallowRef } from 'vue'

interface Loading {
  text: string
  mask: boolean
}

export const shownLoading = shallowRef<Loading | null>(null)

/** One for the whole app: showing again replaces the text. `mask` keeps taps off everything. */
export function showLoading(text: string, mask = false): void {
  shownLoading.value = { text, mask }
}

export function hideLoading(): void {
  shownLoading.value = null
}

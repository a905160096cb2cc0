import { shallowReactive } from 'vue'
import { systemClock } from '@/core/clock'
import type { Page } from '@/kit/pages'
import { getTopPage } from '@/utils/navigation'

const afterCloseMs = 200

/** The login sheet over `page`. */
export const loginSheetState = shallowReactive({ open: false, page: null as Page | null, title: '' })

interface LoginSheetCallbacks {
  title?: string
  onSuccess(): void
  onCancel(): void
}

/** How each page that has a sheet shows it. */
const hosts = new Map<Page, () => void>()
let callbacks: LoginSheetCallbacks | null = null

/** For the sheet's view: `show` runs at each opening, until the answer is called. */
export function hostLoginSheet(page: Page, show: () => void): () => void {
  hosts.set(page, show)
  return () => {
    // Another bar of the page may have brought the next one.
    if (hosts.get(page) === show) hosts.delete(page)
    // With the view goes what was to follow.
    if (loginSheetState.page === page) forget()
  }
}

/** False when the page on top has no sheet. */
export function openLoginSheet(next: LoginSheetCallbacks): boolean {
  const page = getTopPage()
  const show = page && hosts.get(page)
  if (!show) return false
  callbacks = next
  Object.assign(loginSheetState, { open: true, page, title: next.title ?? '' })
  show()
  return true
}

export function closeLoginSheet(result: 'success' | 'cancel'): void {
  const waiting = callbacks
  if (!waiting) return
  forget()
  systemClock.after(afterCloseMs, result === 'success' ? waiting.onSuccess : waiting.onCancel)
}

function forget(): void {
  callbacks = null
  Object.assign(loginSheetState, { open: false, page: null })
}

import { shallowReactive } from 'vue'
import { systemClock } from '@/core/clock'
import type { Page } from '@/kit/pages'
import { getTopPage } from '@/utils/navigation'

const afterCloseMs = 200

/** The login sheet over `page`; `seq` counts its openings. */
export const loginSheetState = shallowReactive({ open: false, page: null as Page | null, seq: 0, title: '' })

export interface LoginSheetCallbacks {
  title?: string
  onSuccess(): void
  onCancel(): void
}

const hosts = new Set<Page>()
let callbacks: LoginSheetCallbacks | null = null

/** For the sheet's view: its page can show one until the answer is called. */
export function hostLoginSheet(page: Page): () => void {
  hosts.add(page)
  return () => {
    hosts.delete(page)
    // With the page goes what was to follow.
    if (loginSheetState.page === page) forget()
  }
}

/** False when the page on top has no sheet. */
export function openLoginSheet(next: LoginSheetCallbacks): boolean {
  const page = getTopPage()
  if (!page || !hosts.has(page)) return false
  callbacks = next
  Object.assign(loginSheetState, { open: true, page, seq: loginSheetState.seq + 1, title: next.title ?? '' })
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

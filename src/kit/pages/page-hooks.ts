import type { ComponentPublicInstance } from 'vue'
import { reportFault } from '../faults'
import type { Query } from './page'

/** Page events, beside Vue's own. */
export interface PageHooks {
  onLoad?(query: Query): void
  onShow?(): void
  onReady?(): void
  onHide?(): void
  onUnload?(): void
  /** `true` keeps the page. */
  onBackPress?(event: { from: 'backbutton' }): boolean | void
  onPageScroll?(event: { scrollTop: number }): void
  /** Within 50 px of the end, once per approach. */
  onReachBottom?(): void
}

/** What the components of a page have joined with `onPage`, in the order of their setup. */
export type JoinedHooks = Set<PageHooks>

/** Answers whether a hook said `true`. What a hook throws, now or later, stops nothing. */
export function runHooks<K extends keyof PageHooks>(
  view: ComponentPublicInstance | null, joined: Iterable<PageHooks>, name: K, ...values: Parameters<NonNullable<PageHooks[K]>>
): boolean {
  let agreed = false
  for (const hook of Array.from(joined, (each): unknown => each[name])) {
    if (typeof hook !== 'function') continue
    try {
      const answer: unknown = hook(...values)
      if (answer === true) agreed = true
      if (answer instanceof Promise) answer.catch((error: unknown) => reportPageFault(error, view, name))
    } catch (error) {
      reportPageFault(error, view, name)
    }
  }
  return agreed
}

export function reportPageFault(error: unknown, view: ComponentPublicInstance | null, place: string): void {
  const handler = view?.$.appContext.config.errorHandler
  if (!handler) return reportFault(error)
  try {
    handler(error, view, place)
  } catch (passedOn) {
    reportFault(passedOn)
  }
}

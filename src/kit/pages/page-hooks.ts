import type { App, ComponentPublicInstance } from 'vue'
import type { Query } from './page'
import { reportFault } from '../faults'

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

type HookName = keyof PageHooks

const names: Record<HookName, true> = {
  onLoad: true,
  onShow: true,
  onReady: true,
  onHide: true,
  onUnload: true,
  onBackPress: true,
  onPageScroll: true,
  onReachBottom: true,
}

/** Hooks of one name all run: mixins in their order, the page last; one that arrives twice runs once. */
export function mergePageHooks(app: App): void {
  const merge = (before: unknown, own: unknown) => (own ? [...new Set([before ?? [], own].flat())] : before)
  for (const name of Object.keys(names)) app.config.optionMergeStrategies[name] = merge
}

/** What the components of a page have joined with `onPage`, in the order of their setup. */
export type JoinedHooks = Set<PageHooks>

/** Answers whether a hook said `true`. What a hook throws, now or later, stops nothing. */
export function runHooks<K extends HookName>(
  view: ComponentPublicInstance | null, joined: Iterable<PageHooks>, name: K, ...values: Parameters<NonNullable<PageHooks[K]>>
): boolean {
  const hooks: unknown[] = [view?.$options[name] ?? [], ...Array.from(joined, (each) => each[name])].flat()
  let agreed = false
  for (const hook of hooks) {
    if (typeof hook !== 'function') continue
    try {
      const answer: unknown = hook.apply(view, values)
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

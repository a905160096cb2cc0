import type { ComponentOptionsMixin, ComponentPublicInstance, Directive } from 'vue'
import { callEach, reportFault } from './faults'
import { viewOf } from './pages/page-view'

export interface ViewHandle {
  /** The page's own box: ids repeat in the document, where one page can be open twice. */
  readonly root: HTMLElement
  /** Runs a page method by its name, when the page has it. */
  call(method: string, value?: unknown): void
}

/** What draws inside a page without belonging to its component tree: a board, a chart. */
export interface ViewModule {
  reset(): void
  /** By the names that `vFeed` uses. */
  handlers: Record<string, (value: unknown) => void>
}

/** By the boxes of their pages. */
const modules = new WeakMap<Element, ViewModule[]>()

function callPage(page: ComponentPublicInstance, method: string, values: unknown[]): void {
  const run: unknown = Reflect.get(page, method)
  if (typeof run !== 'function') return
  try {
    const answer: unknown = run.apply(page, values)
    if (answer instanceof Promise) answer.catch((error: unknown) => reportFault(error))
  } catch (error) {
    reportFault(error)
  }
}

/** A page mixin: each open page gets a module of its own, which ends with it. */
export function viewModule(make: (view: ViewHandle) => ViewModule): ComponentOptionsMixin {
  return {
    beforeMount(this: ComponentPublicInstance) {
      const root = viewOf(this)?.box
      if (!root) return
      const made = make({ root, call: (method, ...values) => callPage(this, method, values) })
      modules.set(root, [...(modules.get(root) ?? []), made])
    },
    beforeUnmount(this: ComponentPublicInstance) {
      const root = viewOf(this)?.box
      const ending = (root && modules.get(root)) ?? []
      if (root) modules.delete(root)
      callEach(ending.map((module) => module.reset))
    },
  }
}

function feed(element: Element, name: string | undefined, value: unknown): void {
  const page = element.closest('.kit-page')
  const handlers = ((page && modules.get(page)) ?? []).flatMap((module) => (name && module.handlers[name]) || [])
  callEach(handlers, value)
}

/**
 * `v-feed:onBoardCmd="boardCmd"` hands each new record to the page's module in the view update that follows the
 * write: the latest only. Later, from a timer or a frame, the module would see holes.
 */
export const vFeed: Directive<HTMLElement, unknown, string, string> = {
  mounted: (element, { arg, value }) => feed(element, arg, value),
  updated(element, { arg, value, oldValue }) {
    if (value !== oldValue) feed(element, arg, value)
  },
}

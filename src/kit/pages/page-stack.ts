import { shallowRef } from 'vue'
import type { Page } from './page'
import type { PageView } from './page-view'

const open = shallowRef(stackOf([]))

/** Tab pages that have been visited; they live on while another tab is shown. */
const tabViews = new Map<string, PageView>()

/** Bottom to top; views that read it are drawn again when it changes. */
export function getPages(): readonly Page[] {
  return open.value.pages
}

/** Behind other pages too, or a tab page while another tab is shown. */
export function isOpenPage(page: Page): boolean {
  return getPages().includes(page) || tabViews.get(page.route)?.page === page
}

export function openViews(): readonly PageView[] {
  return open.value.views
}

export function tabView(route: string): PageView | undefined {
  return tabViews.get(route)
}

function stackOf(views: readonly PageView[]): { views: readonly PageView[]; pages: readonly Page[] } {
  return { views, pages: Object.freeze(views.map((view) => view.page)) }
}

function put(next: readonly PageView[]): void {
  open.value = stackOf(next)
}

function isTab(view: PageView): boolean {
  return tabViews.get(view.page.route) === view
}

/** Puts a new page on top; `start` draws it. */
export function pushView(view: PageView, tab: boolean, start: () => void): void {
  const below = openViews().at(-1)
  below?.hide()
  below?.cover(true)
  if (tab) tabViews.set(view.page.route, view)
  put([...openViews(), view])
  start()
}

export function closeView(view: PageView, aside = false): void {
  put(openViews().filter((other) => other !== view))
  if (isTab(view)) tabViews.delete(view.page.route)
  if (aside) view.unmountAside()
  else view.unmount()
}

/** The pages from the top down, then the tab pages that were not on show. */
export function closeAllViews(): void {
  const all = new Set([...openViews()].reverse().concat([...tabViews.values()]))
  put([])
  tabViews.clear()
  for (const view of all) view.unmount()
}

/** Closes `count` pages, never the lowest; the one that was seen may slide aside. */
export function closeTopViews(count: number, aside: boolean): void {
  const seen = openViews().at(-1)
  for (let left = Math.min(count, openViews().length - 1); left > 0; left--) closeTop(aside ? seen : undefined)
  uncoverTop()
}

function closeTop(aside?: PageView): void {
  const top = openViews().at(-1)
  if (top) closeView(top, top === aside)
}

function uncoverTop(): void {
  const top = openViews().at(-1)
  top?.cover(false)
  top?.show()
}

/** Leaves no page open but the tab page of this route; `make` opens it at its first visit. */
export function showTab(route: string, make?: () => void): void {
  while (!openViews().every(isTab)) closeTop()
  const target = tabViews.get(route)
  const before = openViews().at(-1)
  if (before !== target) {
    before?.hide()
    before?.cover(true)
    put(target ? [target] : [])
  }
  if (target) uncoverTop()
  else make?.()
}

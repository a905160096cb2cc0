import type { App, Component } from 'vue'
import { systemClock } from '@/core/clock'
import { pause, withLimit } from '@/core/late'
import { appArea } from '@/kit/screen/area'
import { toast } from '../dialogs'
import { reportFault } from '../faults'
import { NoAnswer } from '../parts'
import { BrowserHistory } from './browser-history'
import { createPage, PageError, type Page, type PageEntry } from './page'
import { closeAllViews, closeTopViews, closeView, getPages, openViews, pushView, showTab, tabView } from './page-stack'
import { PageView } from './page-view'
import { endSlide, slideIn } from './slide'

/** Every later navigation waits for the code of this one. */
const loadLimit = 30_000
const waitShownAfter = 300
/** On a line that stands still the user shall know that his tap counts. */
const waitToldAfter = 2500
const againAfter = 500

interface Stage {
  app: App
  /** Where page boxes go. */
  host: HTMLElement
  entries: ReadonlyMap<string, PageEntry>
  tabs: ReadonlySet<string>
  /** Where back leads from a page that belongs to no tab. */
  home: string
  frame?: Component
}

let stage: Stage | null = null
let browser: BrowserHistory | null = null
/** Addresses of the pages below the lowest open one: they were open before the app was loaded again. */
let beneath: readonly string[] = []
/** Back has been pressed, and the page that it leads to is still loading. */
let isReturning = false

/** From here on pages can be opened. */
export function setStage(next: Stage): void {
  stage = next
  browser = new BrowserHistory({
    back(count, moved) {
      // Whoever sees nothing happen presses again, and means the same step.
      if (isReturning) return followPages()
      // Back from a page that isn't there yet.
      const left = overtake ? count - 1 : count
      navigate(() => (left > 0 ? systemBack(left, moved) : undefined)).catch(() => toast('网络未连接，请检查网络后重试'))
    },
    // An address that cannot be opened is put back.
    typed: (address) => void relaunch(address).catch(() => undefined),
  })
}

let last: Promise<unknown> = Promise.resolve()

/** Ends the wait for a page that the user has been told to wait for. */
let overtake: (() => void) | null = null

/** Navigations run one after another, in the order of the calls; but whoever waits for the line can go elsewhere meanwhile. */
function navigate(job: () => void | Promise<void>): Promise<void> {
  overtake?.()
  const done = last.then(endSlide).then(job).finally(settle)
  last = done.catch(() => undefined)
  return done
}

function followPages(): void {
  browser?.follow([...beneath, ...getPages().map((page) => page.url)])
}

function settle(): void {
  const top = openViews().at(-1)
  if (!top) return
  const focused = document.activeElement
  if (focused instanceof HTMLElement && focused.closest('[inert]')) focused.blur()
  followPages()
  document.title = top.entry.title
}

/** Never a tab page. */
export function openPage(url: string): Promise<void> {
  return navigate(async () => {
    const next = await load(url, 'page')
    if (!next) return
    const below = openViews().at(-1)
    const view = push(next)
    if (view && below) slideIn(view.box, below.box)
  })
}

/** Closes `old`, the top page unless given, and opens the new one on top. */
export function replacePage(url: string, old?: Page): Promise<void> {
  return navigate(async () => {
    const next = await load(url, 'page')
    if (!next) return
    const views = openViews()
    const leaving = old ? views.find((view) => view.page === old) : views.at(-1)
    if (leaving) closeView(leaving)
    push(next)
  })
}

/** Closes everything; any page may follow. */
export function relaunch(url: string): Promise<void> {
  return launch(url, closeAllViews)
}

/** Opens the only page; `before` runs when its code is there. `below`: back leads to these addresses. */
export function launch(url: string, before: () => void, below: readonly string[] = []): Promise<void> {
  return navigate(() => openOnly(url, before, below))
}

async function openOnly(url: string, before: () => void, below: readonly string[]): Promise<void> {
  const only = await load(url, 'any')
  if (!only) return
  before()
  beneath = below
  push(only)
}

/** Tab pages only. */
export function switchTab(url: string): Promise<void> {
  return navigate(async () => {
    const { route } = createPage(url)
    const next = tabView(route) ? null : await load(url, 'tab')
    if (!next && !tabView(route)) return
    beneath = []
    showTab(route, () => next && push(next))
  })
}

/** Never beyond a tab page. */
export function goBack(count = 1): Promise<void> {
  return navigate(async () => {
    const top = openViews().at(-1)
    const isLowest = openViews().length < 2
    if (!(await stepBack(count, true)) && isLowest) throw new PageError('bottom', top?.page.url ?? '')
  })
}

/** The address that `goBack` leads to; undefined when no page lies below the one on top. */
export function urlBelow(): string | undefined {
  return getPages().at(-2)?.url ?? (getPages().length === 1 ? beneath.at(-1) : undefined)
}

/** Pages are asked from the top down; the first that wants to stay ends it. `moved`: the system has shown them leave. */
async function systemBack(count: number, moved: boolean): Promise<void> {
  const keeper = [...openViews()].reverse().slice(0, count).findIndex((view) => view.keepsBack())
  if (keeper > 0) closeTopViews(keeper, !moved)
  if (keeper < 0 && !(await stepBack(count, !moved))) browser?.leave()
}

/** False when it leads out of the app; then only the lowest page is left. */
async function stepBack(count: number, aside: boolean): Promise<boolean> {
  const lowest = openViews()[0]
  const beyond = count - openViews().length
  const isInside = lowest && beyond >= 0 && (beneath.length > 0 || !stage?.tabs.has(lowest.page.route))
  if (isInside) {
    const at = Math.max(0, beneath.length - 1 - beyond)
    isReturning = true
    // Until then the browser stays with the page that is seen: below its entry the app may end.
    followPages()
    try {
      await openOnly(beneath[at] ?? lowest.entry.tab ?? stage?.home ?? '', closeAllViews, beneath.slice(0, at))
    } finally {
      isReturning = false
    }
    return true
  }
  closeTopViews(count, aside)
  return beyond < 0
}

interface Loaded {
  page: Page
  entry: PageEntry
  component: Component
}

/** Everything that can refuse a navigation happens here, before any page hears of it. Null: the user has gone elsewhere. */
async function load(url: string, wanted: 'page' | 'tab' | 'any'): Promise<Loaded | null> {
  const page = createPage(url)
  const entry = stage?.entries.get(page.route)
  if (!entry) throw new PageError('missing', url)
  const isTab = stage?.tabs.has(page.route)
  if (isTab && wanted === 'page') throw new PageError('tab', url)
  if (!isTab && wanted === 'tab') throw new PageError('not-tab', url)
  const area = appArea()
  const waiting = setTimeout(() => area?.classList.add('kit-waiting'), waitShownAfter)
  const left = new AbortController()
  const tell = () => {
    clearTimeout(slow)
    toast('网络不太好，正在打开…')
    // In place of all pages something has to come.
    if (wanted !== 'any') overtake = () => left.abort()
  }
  const slow = setTimeout(tell, waitToldAfter)
  const overtaken = new Promise<null>((resolve) => left.signal.addEventListener('abort', () => resolve(null)))
  const arrival = wanted === 'any' ? entry.load() : loadOnLine(entry, left.signal, tell)
  try {
    const component = await Promise.race([withLimit(arrival, loadLimit, systemClock, () => new Error('load timeout')), overtaken])
    return component && { page, entry, component }
  } catch (error) {
    reportFault(error)
    throw new PageError('load', url, error)
  } finally {
    clearTimeout(waiting)
    clearTimeout(slow)
    overtake = null
    left.abort()
    area?.classList.remove('kit-waiting')
  }
}

/** Tries until the line is back, or `left` says that nobody waits any more. */
async function loadOnLine(entry: PageEntry, left: AbortSignal, onTrouble: () => void): Promise<Component> {
  for (let isTold = false; ; isTold = true) {
    try {
      return await entry.load()
    } catch (error) {
      if (!(error instanceof NoAnswer) || left.aborted) throw error
    }
    if (!isTold) onTrouble()
    await pause(systemClock, againAfter)
  }
}

function push({ page, entry, component }: Loaded): PageView | null {
  if (!stage) return null
  const { app, host, frame, tabs } = stage
  const tab = tabs.has(page.route)
  const view = new PageView(page, entry, component, tab, host.querySelector<HTMLElement>('.kit-drawn'))
  pushView(view, tab, () => {
    if (!view.box.isConnected) host.append(view.box)
    view.mount(app, frame)
  })
  return view
}

/** Fetches the code of a page that the user is likely to open next; a failure shows when he does. */
export function preparePage(url: string): void {
  stage?.entries.get(createPage(url).route)?.load().catch(() => undefined)
}

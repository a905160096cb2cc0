import { createVNode, type App, type Component } from 'vue'
import { appArea, reportResize } from '@/kit/screen/area'
import { breathe, painted } from '@/kit/screen/frames'
import { onKeyboardCover } from '@/kit/screen/keyboard'
import { reportFault, setFaultSink } from '../faults'
import { AppLife } from './app-life'
import { addressesBelow, addressOnShow } from './browser-history'
import { dropStrayTaps } from './double-tap'
import { launch, setStage } from './navigation'
import { createPage, PageError, type AppHooks, type PageEntry, type Tab } from './page'
import { getPages, openViews } from './page-stack'
import { putView } from './put-view'
import { endSlide } from './slide'
import TabBar from './TabBar.vue'

interface Start {
  root: AppHooks
  /** The first one is the home of the app. */
  pages: PageEntry[]
  tabs: Tab[]
  /** Mounted once in every page. */
  frame?: Component
}

let stands = () => {}
const standing = new Promise<void>((resolve) => (stands = resolve))

/** Settles when the first page has been seen. Each caller goes on in a task of its own. */
export async function firstPageSeen(): Promise<void> {
  await standing
  await painted()
}

/** Opens the page of the address, or the first one. The app itself is never mounted: its pages share what it holds. */
export async function startApp(app: App, { root, pages, tabs, frame }: Start): Promise<void> {
  const area = appArea()
  const home = pages[0]
  if (!area || !home) throw new Error('The app needs an element #app and a first page')
  setFaultSink((error, kind) => root.onError(error, kind))
  window.addEventListener('error', (event) => root.onError(event.error ?? event.message, 'app'))
  window.addEventListener('unhandledrejection', (event) => root.onError(event.reason, 'rejection'))

  const entries = new Map(pages.map((entry) => [entry.route, entry]))
  const isKnown = (url: string) => entries.has(createPage(url).route)
  const address = addressOnShow()
  const known = isKnown(address)
  const first = known ? address : home.route
  const { place, host, bar } = findPlace(area, createPage(first).route === home.route)
  setStage({ app, host, entries, tabs: new Set(tabs.map((tab) => tab.route)), home: home.route, frame })
  onKeyboardCover((height) => {
    area.style.setProperty('--kit-keyboard', `${height}px`)
    // The field being typed in may lie below the new end of its page.
    const field = document.activeElement
    if (field?.closest('[data-keyboard=resize]')) field.scrollIntoView({ block: 'nearest' })
    reportResize()
  })

  for (const outcome of ['error', 'load']) {
    document.addEventListener(outcome, ({ target }) => {
      if (target instanceof HTMLImageElement) target.toggleAttribute('data-missing', outcome === 'error' && !target.alt)
    }, true)
  }

  window.addEventListener('pointerdown', endSlide, true)
  // Phones of one make show `:active` only where touches are heard.
  document.addEventListener('touchstart', () => undefined, { passive: true })
  dropStrayTaps()
  window.addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Escape' && !isComposing) openViews().at(-1)?.popups.closeTop()
  })

  /** Only a tab page that stands alone has the bar. */
  const Bar = () => {
    const [page, ...others] = getPages()
    const shown = others.length === 0 && tabs.some((tab) => tab.route === page?.route)
    return createVNode(TabBar, { tabs, route: page?.route, shown, covered: openViews().at(-1)?.popups.any })
  }
  const life = new AppLife(root)
  try {
    await launch(first, async () => {
      life.start()
      await breathe()
      if (!place.isConnected) area.append(place)
    }, known ? addressesBelow().filter(isKnown) : [])
    putView(createVNode(Bar), bar)
    endEarlyView(area, place)
  } catch (error) {
    // A refusal has been reported with its cause.
    if (!(error instanceof PageError)) reportFault(error)
    offerReload(area)
  }
  stands()
}

/** Where the pages stand, and below them the tab bar. The document brings it with the home page drawn, to be shown or not. */
function findPlace(area: HTMLElement, isAtHome: boolean): Record<'place' | 'host' | 'bar', HTMLElement> {
  const drawn = area.querySelector<HTMLElement>('.kit-place')
  const [host, bar] = drawn?.children ?? []
  if (drawn && isAtHome && !drawn.hidden && host instanceof HTMLElement && bar instanceof HTMLElement) return { place: drawn, host, bar }
  drawn?.remove()
  const made = { place: document.createElement('div'), host: document.createElement('div'), bar: document.createElement('div') }
  made.place.className = 'kit-place'
  made.place.append(made.host, made.bar)
  return made
}

/** What stood in the document before any script. A tap on it counts: what lives there now hears it. */
function endEarlyView(area: HTMLElement, place: HTMLElement): void {
  place.classList.remove('kit-early')
  for (const early of area.querySelectorAll('.kit-early')) early.remove()
  const [x, y] = place.dataset.tapped?.split(' ').map(Number) ?? []
  const tapped = x !== undefined && y !== undefined && document.elementFromPoint(x, y)
  if (tapped instanceof HTMLElement) tapped.click()
}

function offerReload(area: HTMLElement): void {
  const button = document.createElement('button')
  button.className = 'kit-reload'
  button.textContent = '加载失败，点按重试'
  button.addEventListener('click', () => location.reload())
  area.append(button)
}

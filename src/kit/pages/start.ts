import { createVNode, render, type App, type Component } from 'vue'
import { appArea, reportResize } from '@/kit/screen/area'
import { onKeyboardCover } from '@/kit/screen/keyboard'
import { reportFault, setFaultSink } from '../faults'
import { AppLife } from './app-life'
import { addressesBelow, addressOnShow } from './browser-history'
import { dropStrayTaps } from './double-tap'
import { launch, setStage } from './navigation'
import { createPage, PageError, type AppHooks, type PageEntry, type Tab } from './page'
import { getPages, openViews } from './page-stack'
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

/** Opens the page of the address, or the first one. The app itself is never mounted: its pages share what it holds. */
export async function startApp(app: App, { root, pages, tabs, frame }: Start): Promise<void> {
  const area = appArea()
  const home = pages[0]
  if (!area || !home) throw new Error('The app needs an element #app and a first page')
  setFaultSink((error, kind) => root.onError(error, kind))
  window.addEventListener('error', (event) => root.onError(event.error ?? event.message, 'app'))
  window.addEventListener('unhandledrejection', (event) => root.onError(event.reason, 'rejection'))

  const host = document.createElement('div')
  host.className = 'kit-pages'
  const bar = document.createElement('div')
  const entries = new Map(pages.map((entry) => [entry.route, entry]))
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
  const address = addressOnShow()
  const isKnown = (url: string) => entries.has(createPage(url).route)
  const known = isKnown(address)
  try {
    await launch(known ? address : home.route, () => {
      // In one task with the page: what the service answers comes after it.
      life.start()
      area.append(host, bar)
      render(createVNode(Bar), bar)
    }, known ? addressesBelow().filter(isKnown) : [])
    replaceEarlyView(area)
  } catch (error) {
    // A refusal has been reported with its cause.
    if (!(error instanceof PageError)) reportFault(error)
    offerReload(area)
  }
}

/** What stood in the document before any script. A tap on it counts: the same button of the page hears it. */
function replaceEarlyView(area: HTMLElement): void {
  const tapped = area.querySelector<HTMLElement>('.kit-drawn')?.dataset.tapped
  for (const early of area.querySelectorAll('.kit-early')) early.remove()
  if (tapped) area.querySelectorAll('button')[Number(tapped)]?.click()
}

function offerReload(area: HTMLElement): void {
  const button = document.createElement('button')
  button.className = 'kit-reload'
  button.textContent = '加载失败，点按重试'
  button.addEventListener('click', () => location.reload())
  area.append(button)
}

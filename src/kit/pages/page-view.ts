import {
  cloneVNode, createVNode, getCurrentInstance, onBeforeMount, onScopeDispose, render, type App, type AppContext, type Component,
  type ComponentInternalInstance, type ComponentPublicInstance, type VNode,
} from 'vue'
import { painted } from '@/kit/screen/frames'
import type { Page, PageEntry } from './page'
import { reportPageFault, runHooks, type JoinedHooks, type PageHooks } from './page-hooks'
import { Popups } from './popups'
import { putView } from './put-view'
import { slideAway } from './slide'

/** By the contexts that their components live in, and by their pages. */
const views = new WeakMap<AppContext | Page, PageView>()
const pages = new WeakMap<AppContext, Page>()
const endDistance = 50

let appHidden = false

export function setAppHidden(hidden: boolean): void {
  appHidden = hidden
}

export function viewOf(page: Page): PageView | null {
  return views.get(page) ?? null
}

function viewAround(component: ComponentInternalInstance | null): PageView | null {
  return (component && views.get(component.appContext)) ?? null
}

export function useView(): PageView {
  const view = viewAround(getCurrentInstance())
  if (!view) throw new Error('Only a component inside a page, in its setup, has a page')
  return view
}

/** Components that live in this context stand on this page. */
export function putOnPage(context: AppContext, page: Page): void {
  pages.set(context, page)
}

/** In `setup`: the page around this component. */
export function usePage(): Page {
  const component = getCurrentInstance()
  const page = component && pages.get(component.appContext)
  if (!page) throw new Error('Only a component inside a page, in its setup, has a page')
  return page
}

/**
 * In `setup`: the events of the page around this component, for as long as the component lives. One that comes
 * while its page is shown hears `onShow` at once; `onLoad` belongs to the page alone.
 */
export function onPage(hooks: PageHooks): void {
  const component = getCurrentInstance()
  const view = viewAround(component)
  if (!view) return
  onScopeDispose(view.join(hooks))
  if (view.isShown) onBeforeMount(() => void runHooks(component?.proxy ?? null, [{ onShow: hooks.onShow }], 'onShow'))
}

/** Browsers go on with these behind the page on top; others are left to end, since views wait for that. */
function endlessAnimations(box: Element): Animation[] {
  return box.getAnimations({ subtree: true }).filter((animation) => animation.effect?.getComputedTiming().iterations === Infinity)
}

/** An open page: its box in the document, its component, and whether it knows that it is shown. */
export class PageView {
  readonly page: Page
  readonly entry: PageEntry
  readonly box: HTMLElement
  readonly scroller: HTMLElement
  readonly popups: Popups
  private readonly frameHost = document.createElement('div')
  private readonly component: Component
  private instance: ComponentPublicInstance | null = null
  private readonly joined: JoinedHooks = new Set()
  private shown = false
  private atEnd = false
  private ended = false
  private resting: Animation[] = []

  /** `drawn`: the box of this very page, as the document brought it. */
  constructor(page: Page, entry: PageEntry, component: Component, tab: boolean, drawn?: HTMLElement | null) {
    this.page = page
    this.entry = entry
    this.component = component
    this.box = drawn ?? document.createElement('section')
    this.scroller = drawn?.querySelector<HTMLElement>('.kit-scroller') ?? document.createElement('div')
    // What the document knew of its user: Vue draws it anew.
    for (const own of this.scroller.querySelectorAll('[data-allow-mismatch]')) own.replaceChildren()
    this.popups = new Popups(this.box)
    this.box.className = tab ? 'kit-page kit-tab-page' : 'kit-page'
    this.box.dataset.page = page.route
    this.box.dataset.keyboard = entry.keyboard ?? 'resize'
    if (entry.className) this.box.classList.add(entry.className)
    if (entry.background) this.box.style.background = entry.background
    this.scroller.className = 'kit-scroller'
    this.scroller.addEventListener('scroll', () => this.scrolled(), { passive: true })
    if (!drawn) this.box.append(this.scroller)
    this.box.append(this.frameHost)
  }

  get isShown(): boolean {
    return this.shown
  }

  /** Answers how to leave again. */
  join(hooks: PageHooks): () => void {
    this.joined.add(hooks)
    return () => this.joined.delete(hooks)
  }

  private run<K extends keyof PageHooks>(name: K, ...values: Parameters<NonNullable<PageHooks[K]>>): boolean {
    return runHooks(this.instance, this.joined, name, ...values)
  }

  /** From `created` to `onReady` in one go. */
  mount(app: App, frame?: Component): void {
    const context: AppContext & { reload?(): void } = { ...app._context }
    views.set(context, this).set(this.page, this)
    putOnPage(context, this.page)
    // Loaded and shown when its fields exist, and before it is drawn.
    const node = createVNode(this.component, { onVnodeBeforeMount: ({ component }: VNode) => this.begin(component?.proxy ?? null) })
    node.appContext = context
    this.draw(node, putView)
    // A board stands in the second picture.
    if (frame) void painted().then(painted).then(() => this.drawFrame(frame, context))
    this.run('onReady')
    if (import.meta.hot) {
      // A changed script renews this page, not the whole document.
      context.reload = () => {
        this.run('onUnload')
        this.shown = false
        this.draw(Object.assign(cloneVNode(node), { el: null }))
        this.run('onReady')
      }
    }
  }

  private draw(node: VNode, put: (node: VNode, host: Element) => void = render): void {
    try {
      put(node, this.scroller)
    } catch (error) {
      reportPageFault(error, this.instance, 'render')
    }
  }

  /** Nothing of it is seen before the page is. */
  private drawFrame(frame: Component, context: AppContext): void {
    if (this.ended) return
    const node = createVNode(frame)
    node.appContext = context
    render(node, this.frameHost)
  }

  private begin(instance: ComponentPublicInstance | null): void {
    this.instance = instance
    this.run('onLoad', this.page.query)
    this.show()
  }

  /** While the app is hidden the page learns of it when the app returns. */
  show(): void {
    if (this.shown || appHidden) return
    this.shown = true
    this.run('onShow')
  }

  hide(): void {
    if (!this.shown) return
    this.run('onHide')
    this.shown = false
  }

  /** A covered page keeps its size and everything in it, but is neither drawn nor reached. */
  cover(covered: boolean): void {
    if (covered === this.box.inert) return
    // Asked for afterwards, they would have the browser work out all styles of the page once more.
    if (covered) this.resting = endlessAnimations(this.box)
    this.box.inert = covered
    for (const animation of this.resting) animation[covered ? 'pause' : 'play']()
  }

  keepsBack(): boolean {
    return this.popups.closeTop() || this.run('onBackPress', { from: 'backbutton' })
  }

  unmount(): void {
    this.end()
    this.box.remove()
  }

  unmountAside(): void {
    slideAway(this.box, this.scroller, () => this.end())
  }

  private end(): void {
    this.ended = true
    this.run('onUnload')
    for (const host of [this.frameHost, this.scroller]) {
      try {
        render(null, host)
      } catch (error) {
        reportPageFault(error, this.instance, 'unmount')
      }
    }
  }

  private scrolled(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.scroller
    this.run('onPageScroll', { scrollTop })
    const atEnd = scrollHeight - scrollTop - clientHeight <= endDistance
    if (atEnd && !this.atEnd) this.run('onReachBottom')
    this.atEnd = atEnd
  }
}

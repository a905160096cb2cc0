// A small app on the kit alone: its pages write down what happens to them.
import { createApp, defineComponent, h, onMounted, onUnmounted, ref, type Component, type VNodeChild } from 'vue'
import * as device from '@/kit/device'
import * as dialogs from '@/kit/dialogs'
import { openDialogs, openKit } from '@/kit/open'
import * as pages from '@/kit/pages'

const log: string[] = []
const nameOf = (route = '') => route.replace('pages/', '')
interface View {
  page: pages.Page
  root: HTMLElement | null
}

/** Open pages and closed ones by name, the newest last. */
const views: Record<string, View[]> = {}

/**
 * Notes an event twice: in `log` with the page's name, as in `one onShow`, and in `life.stacks`
 * with the pages open at that moment, as in `onShow: one two`. It reads `life`, which is declared
 * further down, so it must not be called before that constant is set.
 */
function write(name: string, event: string): void {
  const stack = pages.getPages().map((page) => nameOf(page.route))
  log.push(`${name} ${event}`)
  life.stacks.push(`${event}: ${stack.join(' ')}`)
}

const events = ['onShow', 'onReady', 'onHide', 'onUnload', 'onReachBottom'] as const

/**
 * Builds one logging hook for each name in `events`. `onBackPress` is not among them, because its
 * answer matters and these hooks return nothing.
 */
const noted = (name: string): pages.PageHooks => Object.fromEntries(events.map((event) => [event, () => write(name, event)]))

/**
 * Makes a page that logs its hooks and its life as a component. `more` is registered by a call of
 * its own: merged into one object, its `onLoad` and the logging one would overwrite each other.
 * Each opening adds a new `View`, so a page opened twice has two entries under its name.
 */
function page(name: string, more: pages.PageHooks = {}): Component {
  return defineComponent(() => {
    const view: View = { page: pages.usePage(), root: null }
    ;(views[name] ??= []).push(view)
    write(name, 'created')
    pages.onPage(more)
    pages.onPage({
      onLoad: (query) => write(name, `onLoad${Object.keys(query).length ? ` ${JSON.stringify(query)}` : ''}`),
      ...noted(name),
    })
    onMounted(() => write(name, 'mounted'))
    onUnmounted(() => write(name, 'unmounted'))
    // Vue calls a function ref with null when the element goes. Skipping that keeps the last
    // element in `view.root`, where it can still be looked at after the page has closed.
    const keep = (element: unknown) => {
      if (element instanceof HTMLElement) view.root = element
    }
    // The height leaves something to scroll, down to where `onReachBottom` is due. The id is the
    // same on all pages made here, so with several open it occurs more than once in the document.
    return () => h('div', { ref: keep, id: 'same', style: 'height: 3000px' }, [h('input', { class: 'field' }), name])
  })
}

/** Joins its page in `setup`. */
function joins(name: string, draw: () => VNodeChild): Component {
  return defineComponent(() => {
    const { route } = pages.usePage()
    // Most hooks are logged with the page that was joined, as in `part of joined onShow`, but
    // `onLoad` with the bare name, as in `part onLoad`.
    pages.onPage({ onLoad: () => write(name, 'onLoad'), ...noted(`${name} of ${nameOf(route)}`) })
    return () => h('div', [draw()])
  })
}

/** A page and, while `opened` counts them, what opens over it, one from the other. */
const over = defineComponent(() => {
  pages.onPage({
    onReady: () => write('over', 'onReady'),
    onBackPress: () => {
      write('over', 'onBackPress')
      return true
    },
  })
  // Each press raises `opened` by one and each `onClose` lowers it. At 1 the first popup is open,
  // at 2 both are.
  const more = (name: string) => h('button', { onClick: () => life.opened.value++ }, name)
  const popup = (level: number, label: string, firm: boolean) =>
    h(pages.PopupFrame, { open: life.opened.value >= level, label, firm, onClose: () => void life.opened.value-- }, () => h('div', [more(`${label} more`)]))
  // A transformed element becomes the frame of reference for fixed elements inside it, so a popup
  // drawn in place would be laid out against this box and not the screen.
  return () => h('div', { style: 'transform: scale(1)' }, [more('more'), popup(1, 'first', false), popup(2, 'second', true)])
})

/**
 * Loaders by page name, in the form of dynamic imports, so that loading can be slow or fail. Hooks
 * that read `life` do so when they are called: a change to `life.keep` counts from the next back
 * press.
 */
const made: Record<string, () => Promise<Component>> = {
  one: async () => page('one'),
  two: async () => page('two'),
  a: async () => page('a'),
  b: async () => page('b'),
  over: async () => over,
  joined: async () => joins('view', () => life.late.value && h(joins('part', () => ''))),
  /** Asks before it goes. */
  kept: async () => page('kept', { onBackPress: () => life.keep }),
  slow: async () => {
    await new Promise((resolve) => setTimeout(resolve, 400))
    return page('slow')
  },
  /** Its code is lost. */
  broken: () => Promise.reject(new Error('Failed to fetch dynamically imported module')),
  /** Leaves while it is being opened. */
  guard: async () => page('guard', { onLoad: () => void pages.relaunch('/pages/b') }),
  /** Faults in every hook, at once or later. */
  faulty: async () =>
    page('faulty', {
      onLoad: () => {
        throw new Error('at once')
      },
      // Unlike the throw in `onLoad`, this fault comes as a rejected promise, which a plain try
      // and catch around the call would miss.
      onShow: () => Promise.reject(new Error('later')),
    }),
}

/** Where the pages are that can be seen, and what moves there. */
function inSight() {
  const seen = [...document.querySelectorAll('.kit-page')].filter((box) => getComputedStyle(box).visibility === 'visible')
  const moving = seen.flatMap((box) => box.getAnimations()).flatMap(({ effect }) => {
    if (!(effect instanceof KeyframeEffect)) return []
    // A keyframe also carries its offset, easing and composite fields. Without them the animated
    // properties remain, giving for instance `transform in 300 ms`.
    const fields = Object.keys(effect.getKeyframes()[0] ?? {}).filter((name) => !/offset|easing|composite/i.test(name))
    return `${fields.join()} in ${effect.getTiming().duration} ms`
  })
  return { left: seen.map((box) => Math.round(box.getBoundingClientRect().left)), moving }
}

const life = {
  ...pages,
  ...device,
  ...dialogs,
  log,
  views,
  inSight,
  keep: true,
  /** Adds a part to the page `joined`. */
  late: ref(false),
  opened: ref(0),
  /** What `getPages()` said at each event. */
  stacks: [] as string[],
  errors: [] as string[],
  /** A refused navigation answers with its reason. */
  tried: (going: Promise<void>) => going.then(() => 'done', (error: unknown) => (error instanceof pages.PageError ? error.reason : String(error))),
}

export type Life = typeof life

declare global {
  interface Window {
    life: Life
  }
}
window.life = life

await openKit()
openDialogs()
const app = createApp({ render: () => null })
// The prefix tells where an error was caught: `view` for Vue's handler, the given `kind` for the
// app's `onError`.
app.config.errorHandler = (error) => life.errors.push(`view: ${String(error)}`)
const tab = (name: string) => ({ route: `pages/${name}`, text: name })
await pages.startApp(app, {
  root: {
    // The app's own hooks write to `log` directly, so they leave no entry in `life.stacks`.
    onLaunch: () => log.push('app onLaunch'),
    onShow: () => log.push('app onShow'),
    onHide: () => log.push('app onHide'),
    onError: (error, kind) => life.errors.push(`${kind}: ${String(error)}`),
  },
  pages: Object.entries(made).map(([name, load]) => ({ route: `pages/${name}`, title: name, load, tab: 'pages/two' })),
  tabs: [tab('one'), tab('two'), tab('over')],
})

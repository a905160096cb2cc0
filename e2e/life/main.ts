// A small app on the kit alone: its pages write down what happens to them.
import { createApp, defineComponent, h, ref, type Component, type ComponentPublicInstance, type VNodeChild } from 'vue'
import * as device from '@/kit/device'
import * as dialogs from '@/kit/dialogs'
import { openKit } from '@/kit/open'
import * as pages from '@/kit/pages'
import { measure } from '@/kit/view'

const log: string[] = []
const nameOf = (route = '') => route.replace('pages/', '')
/** Instances by page name, the newest last. */
const views: Record<string, ComponentPublicInstance[]> = {}

function write(name: string, event: string): void {
  const stack = pages.getPages().map((page) => nameOf(page.route))
  log.push(`${name} ${event}`)
  life.stacks.push(`${event}: ${stack.join(' ')}`)
}

const events = ['onShow', 'onReady', 'onHide', 'onUnload', 'onReachBottom'] as const

function page(name: string, more: object = {}): Component {
  const noted = events.map((event) => [event, () => write(name, event)])
  return {
    mixins: [more],
    created(this: ComponentPublicInstance) {
      ;(views[name] ??= []).push(this)
      write(name, 'created')
    },
    onLoad: (query: pages.Query) => write(name, `onLoad${Object.keys(query).length ? ` ${JSON.stringify(query)}` : ''}`),
    mounted: () => write(name, 'mounted'),
    unmounted: () => write(name, 'unmounted'),
    ...Object.fromEntries(noted),
    render: () => h('div', { id: 'same', style: 'height: 3000px' }, [h('input', { class: 'field' }), name]),
  }
}

/** Joins its page in `setup`. */
function joins(name: string, draw: () => VNodeChild): Component {
  return defineComponent(() => {
    const { route } = pages.usePage()
    const noted = Object.fromEntries(events.map((event) => [event, () => write(`${name} of ${nameOf(route)}`, event)]))
    pages.onPage({ onLoad: () => write(name, 'onLoad'), ...noted })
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
  const more = (name: string) => h('button', { onClick: () => life.opened.value++ }, name)
  const popup = (level: number, label: string, firm: boolean) =>
    h(pages.PopupFrame, { open: life.opened.value >= level, label, firm, onClose: () => void life.opened.value-- }, () => h('div', [more(`${label} more`)]))
  return () => h('div', { style: 'transform: scale(1)' }, [more('more'), popup(1, 'first', false), popup(2, 'second', true)])
})

const made: Record<string, () => Promise<Component>> = {
  one: async () => page('one'),
  two: async () => page('two'),
  a: async () => page('a'),
  b: async () => page('b'),
  over: async () => over,
  joined: async () => joins('view', () => life.late.value && h(joins('part', () => ''))),
  /** Asks before it goes. */
  kept: async () => page('kept', { onBackPress: () => life.keep }),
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
      onShow: () => Promise.reject(new Error('later')),
    }),
}

const life = {
  ...pages,
  ...device,
  ...dialogs,
  log,
  views,
  measure,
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
const app = createApp({ render: () => null })
app.config.errorHandler = (error) => life.errors.push(`view: ${String(error)}`)
const tab = (name: string) => ({ route: `pages/${name}`, text: name, icon: 'data:,', activeIcon: 'data:,' })
await pages.startApp(app, {
  root: {
    onLaunch: () => log.push('app onLaunch'),
    onShow: () => log.push('app onShow'),
    onHide: () => log.push('app onHide'),
    onError: (error, kind) => life.errors.push(`${kind}: ${String(error)}`),
  },
  pages: Object.entries(made).map(([name, load]) => ({ route: `pages/${name}`, title: name, load })),
  tabs: [tab('one'), tab('two'), tab('over')],
})

/*
 * Builds the small app in life with Vite, serves it from a temporary folder and checks in a real
 * browser how its pages open, cover one another, hear their hooks and follow the browser's
 * history. beforeAll sets server and address, which open needs; a test then calls life inside the
 * page through page.evaluate and compares what the log, the page list or the layout shows. settled
 * ties the two histories together: it waits until the address and the history depth match the open
 * pages, so that the next step back starts from a finished state.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Page } from 'playwright-core'
import { build, preview, type PreviewServer } from 'vite'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { openApp } from './app'
import type { Life } from './life/main'

/** Stands in the page; the functions that use it run there. */
declare const life: Life

/**
 * A new folder for each run, outside the sources; afterAll removes it with the build in it.
 */
const outDir = mkdtempSync(path.join(tmpdir(), 'page-life-'))
let server: PreviewServer
let address = ''

beforeAll(async () => {
  // Build and preview share this object, so the server serves the very folder that the build has
  // written. That folder lies outside root, where Vite empties it only when emptyOutDir says so.
  const config = {
    configFile: false as const,
    logLevel: 'warn' as const,
    root: path.join(import.meta.dirname, 'life'),
    resolve: { alias: { '@': path.resolve(import.meta.dirname, '../src') } },
    build: { outDir, emptyOutDir: true, target: 'es2022' },
  }
  const { default: vue } = await import('@vitejs/plugin-vue')
  await build({ ...config, plugins: [vue()], define: { __TEST_HOOKS__: 'true' } })
  // Port 0 lets the system choose a free port, so the real number can be read only once the server
  // listens.
  server = await preview({ ...config, preview: { port: 0, host: '127.0.0.1' } })
  address = `http://127.0.0.1:${(server.httpServer.address() as AddressInfo).port}`
})

afterAll(async () => {
  // If the build fails, server has not been set; the optional call lets the folder still be
  // removed.
  await server?.close()
  rmSync(outDir, { recursive: true, force: true })
})

/**
 * The log must hold an onReady line before a test goes on. Otherwise lines of the first page's
 * start could still arrive after a test has emptied the log.
 */
async function open(hash = '') {
  const app = await openApp(`/${hash}`, { address })
  await app.page.waitForFunction(() => life.log.some((line) => line.endsWith('onReady')))
  return app
}

/** Waits until the address has followed the open pages. */
/** `below`: so many were open before the app was loaded again. */
async function settled(page: Page, names: string, below = 0) {
  // The function runs in the page and sees nothing of this module, so the names and the number are
  // handed over as an argument.
  await page.waitForFunction(({ wanted, below }) => {
    // It comes with the app, which may be on its way again.
    if (!('life' in window)) return false
    const open = life.getPages()
    const state: unknown = history.state
    // The state is null on an entry that the app has not marked, so kit is read only from an
    // object that has it.
    const depth = typeof state === 'object' && state !== null && 'kit' in state ? state.kit : null
    // Cutting six characters takes "pages/" off a route, so the list reads like "one a b". The
    // address has to be that of the last page, the one on top.
    const isThere = open.map((one) => one.route.slice(6)).join(' ') === wanted && location.hash === `#${open.at(-1)?.url}`
    // The depth counts the open pages, and pages from before a reload as long as a single page is
    // open. Four pages before a reload give depth 4; afterwards one page is open with below = 3,
    // and 1 + 3 is 4 again.
    return isThere && depth === open.length + (life.urlBelow() && open.length === 1 ? below : 0)
  }, { wanted: names, below })
}

/**
 * The own property on document hides the browser's real value, and configurable allows the next
 * call to define it again. Changing it fires nothing, so the event is sent by hand. The function
 * also goes to the page as text and may therefore use only its argument and globals.
 */
const setHidden = (hidden: boolean) => {
  Object.defineProperty(document, 'visibilityState', { configurable: true, value: hidden ? 'hidden' : 'visible' })
  document.dispatchEvent(new Event('visibilitychange'))
}

const begins = (name: string) => `${name} created, ${name} onLoad, ${name} onShow, ${name} mounted, ${name} onReady`
/**
 * Pages end one by one in the order given: ends('b', 'a') expects both lines of b before the first
 * of a.
 */
const ends = (...names: string[]) => names.map((name) => `${name} onUnload, ${name} unmounted`).join(', ')

/**
 * A row opens the pages in open on top of one, runs run, and then expects exactly the lines in log
 * and the page list in pages. run is sent to the browser as text, so it can use life and the
 * page's setHidden, but no other name from this module.
 */
const table: { what: string; open?: string[]; run: () => Promise<unknown> | void; log: string; pages: string }[] = [
  { what: 'openPage', run: () => life.openPage('/pages/a'), log: `one onHide, ${begins('a')}`, pages: 'one a' },
  { what: 'replacePage', open: ['a'], run: () => life.replacePage('/pages/b'), log: `${ends('a')}, ${begins('b')}`, pages: 'one b' },
  {
    what: 'replacePage of a covered page',
    open: ['a', 'b'],
    // Index 1 is a, covered by b. It goes without an onHide, having been hidden already, and the
    // new page lands on top instead of in the old place: "one a b" becomes "one b a".
    run: () => life.replacePage('/pages/a', life.getPages()[1]),
    log: `${ends('a')}, b onHide, ${begins('a')}`,
    pages: 'one b a',
  },
  { what: 'relaunch', open: ['a', 'b'], run: () => life.relaunch('/pages/a'), log: `${ends('b', 'a', 'one')}, ${begins('a')}`, pages: 'a' },
  { what: 'switchTab, first visit', run: () => life.switchTab('/pages/two'), log: `one onHide, ${begins('two')}`, pages: 'two' },
  {
    what: 'switchTab, later visit',
    // The first visit creates two and would fill the log, so the log is emptied before the way
    // back. Coming back to one runs onShow alone, which shows that the tab was kept although the
    // page list had not named it.
    run: async () => {
      await life.switchTab('/pages/two')
      life.log.length = 0
      await life.switchTab('/pages/one')
    },
    log: 'two onHide, one onShow',
    pages: 'one',
  },
  { what: 'switchTab to the tab on top', run: () => life.switchTab('/pages/one'), log: '', pages: 'one' },
  { what: 'switchTab to the tab below', open: ['a', 'b'], run: () => life.switchTab('/pages/one'), log: `${ends('b', 'a')}, one onShow`, pages: 'one' },
  { what: 'switchTab over another tab', open: ['a'], run: () => life.switchTab('/pages/two'), log: `${ends('a')}, ${begins('two')}`, pages: 'two' },
  {
    what: 'relaunch closes hidden tabs last',
    // Both tabs exist here, two on top and one hidden. The expected log ends two first and the
    // hidden one after it, before a begins.
    run: async () => {
      await life.switchTab('/pages/two')
      life.log.length = 0
      await life.relaunch('/pages/a')
    },
    log: `${ends('two', 'one')}, ${begins('a')}`,
    pages: 'a',
  },
  { what: 'goBack, never the lowest', open: ['a', 'b'], run: () => life.goBack(5), log: `${ends('b', 'a')}, one onShow`, pages: 'one' },
  { what: 'the app is hidden', open: ['a'], run: () => setHidden(true), log: 'a onHide, app onHide', pages: 'one a' },
  { what: 'the app returns', run: () => setHidden(false), log: 'app onShow, a onShow', pages: 'one a' },
]

describe('page life', () => {
  it('runs the hooks of every step in their order', async () => {
    const { page, close } = await open()
    // Reading also empties the log, so a call returns just the lines since the one before.
    const take = () => page.evaluate(() => life.log.splice(0).join(', '))
    expect(await take()).toBe(`app onLaunch, app onShow, ${begins('one')}`)
    // Puts setHidden on the page's window, where the rows that call it by name will find it when
    // their text runs there.
    await page.evaluate(`window.setHidden = ${setHidden.toString()}`)
    for (const { what, open: opened, run, log, pages } of table) {
      // The row for the app's return needs the state that the row before has left, a hidden app
      // with a open. A relaunch in between would destroy it, so these two rows must stay
      // neighbours and in this order.
      if (what !== 'the app returns') {
        await page.evaluate(async (names) => {
          await life.relaunch('/pages/one')
          for (const name of names) await life.openPage(`/pages/${name}`)
        }, opened ?? [])
        // Throws away the lines that the preparation has written.
        await take()
      }
      // The text becomes a call, and evaluate waits for the promise it may return, so the
      // navigation is over when the log is read.
      await page.evaluate(`(${run.toString()})()`)
      expect(await take(), what).toBe(log)
      await settled(page, pages)
    }
    await close()
  })

  it('refuses a navigation with its reason, before any page hears of it', async () => {
    const { page, close } = await open()
    const answers = await page.evaluate(async () => {
      life.log.length = 0
      const { tried } = life
      // The answers come in the order of the calls: nothing below the lowest page, an unknown
      // route, a tab given to openPage and to replacePage, an ordinary page given to switchTab,
      // and a page whose code can't be loaded. The last is a relaunch, yet the log stays empty and
      // one page stays open, so nothing is closed before the new page has loaded.
      const reasons = [
        await tried(life.goBack()),
        await tried(life.openPage('/pages/nowhere')),
        await tried(life.openPage('/pages/two')),
        await tried(life.replacePage('/pages/two')),
        await tried(life.switchTab('/pages/a')),
        await tried(life.relaunch('/pages/broken')),
      ]
      return { reasons, log: life.log, errors: life.errors, pages: life.getPages().length }
    })
    expect(answers).toEqual({
      reasons: ['bottom', 'missing', 'tab', 'tab', 'not-tab', 'load'],
      log: [],
      errors: ['app: Error: Failed to fetch dynamically imported module'],
      pages: 1,
    })
    await close()
  })

  it('runs navigations one after another, those of a hook when it is complete', async () => {
    const { page, close } = await open()
    const log = await page.evaluate(async () => {
      life.log.length = 0
      // The three calls start without waiting for one another, so the order in the log comes from
      // the app. goBack is asked for while a may still be opening, and yet it closes guard, the
      // page that is on top when its turn comes.
      await Promise.all([life.openPage('/pages/a'), life.openPage('/pages/guard'), life.goBack()])
      return life.log.join(', ')
    })
    expect(log).toBe(`one onHide, ${begins('a')}, a onHide, ${begins('guard')}, ${ends('guard')}, a onShow`)
    // None of the three calls names b. It comes from a navigation that a hook has asked for, and
    // the log above, read when the three were done, has no line of it yet.
    await page.waitForFunction(() => life.getPages().length === 1)
    await settled(page, 'b')
    await close()
  })

  it('has a page in the list from its load to its end', async () => {
    const { page, close } = await open()
    const stacks = await page.evaluate(async () => {
      await life.openPage('/pages/a')
      // Emptied after a has opened, so the first line kept is the onHide of a when b covers it.
      life.stacks.length = 0
      await life.openPage('/pages/b')
      await life.relaunch('/pages/one')
      return life.stacks.filter((line) => /^on(Load|Hide|Unload)/.test(line))
    })
    // A covered page hears onHide before the new one joins the list, and a new page is in the list
    // by its own onLoad. A relaunch empties the list first: all three onUnload lines see no page.
    expect(stacks).toEqual(['onHide: one a', 'onLoad: one a b', 'onUnload: ', 'onUnload: ', 'onUnload: ', 'onLoad: one'])
    await close()
  })

  it('goes on when hooks fail, and tells the app', async () => {
    const { page, close } = await open()
    const answers = await page.evaluate(async () => {
      life.log.length = 0
      await life.openPage('/pages/faulty')
      return { log: life.log.join(', '), errors: life.errors }
    })
    // The opening runs to its end, onReady included, and both failures are reported in the order
    // in which they happened.
    expect(answers).toEqual({ log: `one onHide, ${begins('faulty')}`, errors: ['view: Error: at once', 'view: Error: later'] })
    await close()
  })

  it('tells the parts of a page what happens to it, for as long as they live', async () => {
    const { page, close } = await open()
    const log = await page.evaluate(async () => {
      // Vue renders a changed value in a microtask, so after a timeout the part has been added or
      // removed, and the next navigation meets the page in its new shape.
      const turn = (on: boolean) => {
        life.late.value = on
        return new Promise((done) => setTimeout(done))
      }
      life.log.length = 0
      await life.openPage('/pages/joined')
      await turn(true)
      await life.openPage('/pages/a')
      await life.goBack()
      await turn(false)
      await life.goBack()
      return life.log.filter((line) => / of |^(view|part)/.test(line)).join(', ')
    })
    const [view, part] = ['view of joined', 'part of joined']
    // The part joins a page that is already showing: it hears onShow at once, but no onLoad or
    // onReady. It is gone before the last goBack, so onUnload reaches the view alone.
    expect(log).toBe(
      `view onLoad, ${view} onShow, ${view} onReady, ${part} onShow, ${view} onHide, ${part} onHide, ${view} onShow, ${part} onShow, ${view} onUnload`,
    )
    await close()
  })

  it('shows a page that was made in the background when the app returns', async () => {
    const { page, close } = await open()
    await page.evaluate(`window.setHidden = ${setHidden.toString()}`)
    const log = await page.evaluate(async () => {
      // Hidden before the log is emptied, so the onHide of one is not in it. The new page then
      // runs through to onReady without an onShow, which it gets after the app's own when the app
      // returns.
      setHidden(true)
      life.log.length = 0
      await life.openPage('/pages/a')
      setHidden(false)
      return life.log.join(', ')
    })
    expect(log).toBe('a created, a onLoad, a mounted, a onReady, app onShow, a onShow')
    await close()
  })

  it('keeps two pages of one route apart, and the covered one as it was', async () => {
    const { page, close } = await open()
    const seen = await page.evaluate(async () => {
      // The text value contains an escape and a second equals sign, and n has no value at all. The
      // query must split at the first equals sign, leave the escape as it is and give n an empty
      // string.
      await life.openPage('/pages/a?text=%E6%A3%8B=&n')
      const [below] = life.views.a ?? []
      const [, page] = life.getPages()
      if (!below || !page) throw new Error('The page is missing')
      life.scrollPage(page, 700, 0)
      // Searching from the parent of the root lets the root itself match as well. It also keeps
      // the search inside one view, which matters because both pages hold an element with the id
      // "same".
      const topOf = (view: typeof below | undefined, selector = '.field') => view?.root?.parentElement?.querySelector(selector)?.getBoundingClientRect().top
      const before = topOf(below)
      // An endless animation can't finish by itself, so the state "paused" at the end can only
      // come from the page being covered.
      const turning = document.querySelector('.kit-page:not([inert]) .field')?.animate([{ opacity: 0 }], { duration: 100, iterations: Infinity })
      await life.openPage('/pages/a')
      const above = life.views.a?.[1]
      return {
        query: life.getPages()[1]?.query,
        pages: [below.page === life.getPages()[1], above?.page === life.getPages()[2]],
        kept: before !== undefined && before === topOf(below),
        tops: [topOf(below, '#same'), topOf(above, '#same')],
        turning: turning?.playState,
      }
    })
    // The covered page stays scrolled by 700, so its element is at -700, while the same element in
    // the new page starts at 0.
    expect(seen).toEqual({ query: { text: '%E6%A3%8B=', n: '' }, pages: [true, true], kept: true, tops: [-700, 0], turning: 'paused' })
    await expect.poll(() => page.locator('.kit-page:visible').count()).toBe(1)
    await close()
  })

  it('ends a page above the soft keyboard, unless it asked for nothing', async () => {
    const { page, close } = await open('#/pages/a')
    const heights = await page.evaluate(() => {
      const [view] = life.views.a ?? []
      const [page] = life.getPages()
      const box = document.querySelector('.kit-page')
      if (!view || !page || !box) throw new Error('The page is missing')
      // Collects the page's height at each resize. The window is 812 high: a keyboard of 300
      // leaves 512, the mode "nothing" gives back 812, "resize" takes it down to 512 again, and
      // closing the keyboard ends at 812.
      const seen: number[] = []
      life.onResize(() => seen.push(box.clientHeight))
      const field = view.root?.querySelector<HTMLElement>('.field')
      if (!field) throw new Error('The field is missing')
      // With this margin the field begins below the 512 that stay visible. Its bottom edge
      // measured at 512 then proves that it was scrolled to just above the keyboard.
      field.style.marginTop = '700px'
      field.focus()
      window.kit?.keyboard(300)
      const typing = field.getBoundingClientRect()
      life.setKeyboardMode(page, 'nothing')
      life.setKeyboardMode(page, 'resize')
      window.kit?.keyboard(0)
      return [...seen, Math.round(typing.bottom)]
    })
    expect(heights).toEqual([512, 812, 512, 812, 512])
    await close()
  })
})

describe('a page on its way', () => {
  it('comes from the right and leaves there; tabs change at once', async () => {
    const { page, close } = await open()
    await page.emulateMedia({ reducedMotion: 'no-preference' })
    const seen = await page.evaluate(async () => {
      // inSight is read as soon as a step resolves, when the motion has just begun. An opened page
      // still stands at 375, the full width of the window; a page that is left still stands at 0
      // and has yet to move; a tab has no motion.
      const steps = [() => life.openPage('/pages/a'), () => life.openPage('/pages/b'), () => life.goBack(2), () => life.switchTab('/pages/two')]
      const seen = []
      for (const step of steps) {
        await step()
        seen.push(life.inSight())
      }
      return seen
    })
    const moving = ['transform in 200 ms']
    expect(seen).toEqual([{ left: [0, 375], moving }, { left: [0, 375], moving }, { left: [0, 0], moving }, { left: [0], moving: [] }])
    await close()
  })

  it('takes taps from the first moment on, and doesn’t move for whoever wants less of it', async () => {
    const { page, close } = await open()
    await page.emulateMedia({ reducedMotion: 'no-preference' })
    await page.evaluate(async () => {
      await life.openPage('/pages/a')
      // Pausing the motion holds the page on its way while the tap lands, so the tap can't succeed
      // just because the page had arrived by then.
      for (const motion of document.getAnimations()) motion.pause()
    })
    await page.touchscreen.tap(30, 10)
    expect(await page.evaluate(() => document.activeElement === life.views.a?.[0]?.root?.querySelector('.field'))).toBe(true)
    await page.emulateMedia({ reducedMotion: 'reduce' })
    // Chaining inSight onto the navigation reads the state at once; a motion that ran all the same
    // would show up in it.
    const seen = await page.evaluate(async () => [await life.openPage('/pages/b').then(life.inSight), await life.goBack().then(life.inSight)])
    const still = { left: [0], moving: [] }
    expect(seen).toEqual([still, still])
    await close()
  })
})

describe('what opens over a page', () => {
  // Names the focused element by its label, or by its text when it has no label: a dialog gives
  // "first", the button in it "first more".
  const active = (page: Page) => page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent)

  it('hears the back key before the page, the newest first', async () => {
    const { page, close } = await open('#/pages/over')
    await page.getByRole('button', { name: 'more' }).tap()
    await page.getByRole('dialog', { name: 'first' }).getByRole('button').tap()
    await page.getByRole('dialog', { name: 'second' }).waitFor()
    // Two dialogs are open, so two presses of back take the count to 1 and then to 0 with the page
    // still there. Waiting for settled in between matters, because a press must find the history
    // at its proper depth again.
    for (const left of [1, 0]) {
      await page.goBack()
      await page.waitForFunction((count) => life.opened.value === count, left)
      await settled(page, 'over')
    }
    expect(await page.evaluate(() => life.log.at(-1))).not.toBe('over onBackPress')
    await page.goBack()
    await page.waitForFunction(() => life.log.at(-1) === 'over onBackPress')
    await close()
  })

  it('covers the whole window, keeps the focus and gives it back', async () => {
    const { page, close } = await open('#/pages/over')
    // The point lies in the tab bar at the bottom of the window. What is found there is a dialog's
    // label if the dialog covers the bar too, else the fallback text, as the bar has no label.
    const reached = () => page.evaluate(() => document.elementFromPoint(200, 790)?.ariaLabel ?? 'the tab bar')
    expect(await reached()).toBe('the tab bar')
    await page.getByRole('button', { name: 'more' }).press('Enter')
    expect([await active(page), await reached()]).toEqual(['first', 'first'])
    await page.keyboard.press('Tab')
    await page.keyboard.press('Enter')
    expect([await active(page), await reached()]).toEqual(['second', 'second'])
    const visited = new Set<string | null | undefined>()
    // Six presses are more than the dialog has places to stop at, so the focus has to come round.
    // Moments when it rests on the body are left out, and the one name that remains shows that it
    // reached nothing behind the dialog.
    for (let step = 0; step < 6; step++) {
      await page.keyboard.press('Tab')
      if (await page.evaluate(() => document.activeElement !== document.body)) visited.add(await active(page))
    }
    expect([...visited]).toEqual(['second more'])
    await page.keyboard.press('Escape')
    expect(await active(page)).toBe('first more')
    await page.keyboard.press('Escape')
    expect([await active(page), await reached()]).toEqual(['more', 'the tab bar'])
    await close()
  })

  it('closes with a tap beside it, unless it is firm', async () => {
    const { page, close } = await open('#/pages/over')
    const beside = (y: number) => page.touchscreen.tap(20, y)
    const count = () => page.evaluate(() => life.opened.value)
    // Setting the count opens both dialogs without a tap. The second is the firm one and stays at
    // 2 after a tap beside it; once it has gone, the same kind of tap closes the first.
    await page.evaluate(() => void (life.opened.value = 2))
    await page.getByRole('dialog', { name: 'second' }).waitFor()
    await beside(780)
    expect(await count()).toBe(2)
    await page.evaluate(() => void (life.opened.value = 1))
    await page.getByRole('dialog', { name: 'second' }).waitFor({ state: 'detached' })
    await beside(700)
    expect(await count()).toBe(0)
    await close()
  })
})

describe('a double tap', () => {
  it.each([
    ['', false],
    [', also when a busy phone hears both halves before it does anything', true],
  ])('does one thing, but on what is made for many taps%s', async (_, isBusy) => {
    const { page, close } = await open('#/pages/over')
    const finger = await page.context().newCDPSession(page)
    // Returns the number of open dialogs after two touches at one point, 120 ms apart and 30 ms
    // long each. The times are given in seconds with the events, so the gap stays the same however
    // slowly the commands arrive.
    const twice = async (x: number, y: number) => {
      const now = Date.now() / 1000
      const halves = [0, 0.12].map((after) => async () => {
        const down = finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }], timestamp: now + after })
        await Promise.all([down, finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: now + after + 0.03 })])
      })
      // In the busy case the second half is sent without waiting for the first to be handled;
      // otherwise the halves follow one another.
      if (isBusy) await Promise.all(halves.map((half) => half()))
      else for (const half of halves) await half()
      // Leaves time for a late second click to do its harm before the count is read.
      await page.waitForTimeout(500)
      return page.evaluate(() => life.opened.value)
    }
    const middle = async (name: string) => {
      const { x, y, width, height } = (await page.getByRole('button', { name, exact: true }).boundingBox()) ?? new DOMRect()
      return [x + width / 2, y + height / 2] as const
    }
    // Its second half falls beside the dialog that the first has opened, then on the page that the first has uncovered.
    const more = await middle('more')
    // If both halves counted, the first double tap would open the dialog and close it again,
    // ending at 0 instead of 1. The second one closes it, and its other half must not open it
    // anew.
    expect([await twice(...more), await twice(...more)]).toEqual([1, 0])
    await page.evaluate(() => void (life.opened.value = 1))
    const inside = await middle('first more')
    expect(await twice(...inside)).toBe(2)
    await page.evaluate(() => {
      life.opened.value = 0
      // The attribute marks the button as made for many taps. The listener runs in the capture
      // phase and stops the click there, so the count falls by one per click: from 0 to -2 if both
      // halves arrive.
      document.querySelector('button')?.setAttribute('data-repeats', '')
      document.querySelector('button')?.addEventListener('click', (event) => {
        event.stopImmediatePropagation()
        life.opened.value -= 1
      }, true)
    })
    expect(await twice(...more)).toBe(-2)
    await close()
  })
})

describe('the browser', () => {
  it('goes back as the phone does, and never forward', async () => {
    const { page, close } = await open()
    const go = (steps: number) => page.evaluate((by) => history.go(by), steps)
    await page.evaluate(async () => {
      // The last page refuses to be left while life.keep is true: the first press of back changes
      // nothing, and the same press closes it once keep is false. Going forward afterwards must
      // not bring it back.
      for (const name of ['a', 'b', 'a', 'kept']) await life.openPage(`/pages/${name}`)
    })
    await settled(page, 'one a b a kept')
    await page.goBack()
    await settled(page, 'one a b a kept')
    await page.evaluate(() => (life.keep = false))
    await page.goBack()
    await settled(page, 'one a b a')
    await page.goForward()
    await settled(page, 'one a b a')
    await go(-2)
    await settled(page, 'one a')
    await page.evaluate(() => life.goBack())
    await settled(page, 'one')
    await close()
  })

  it('stops a jump at the page that wants to stay', async () => {
    const { page, close } = await open()
    await page.evaluate(async () => {
      for (const name of ['a', 'kept', 'b']) await life.openPage(`/pages/${name}`)
    })
    await settled(page, 'one a kept b')
    // Three steps back from b would end at one. The jump closes b and halts at kept, although the
    // browser itself would have passed it.
    await page.evaluate(() => history.go(-3))
    await settled(page, 'one a kept')
    await close()
  })

  it('leads back to the pages from before a reload, else to the tab of the page', async () => {
    const { page, close } = await open()
    await page.evaluate(async () => {
      for (const name of ['a', 'b?id=1', 'a']) await life.openPage(`/pages/${name}`)
    })
    await settled(page, 'one a b a')
    await page.reload()
    // After the reload just the top page is loaded; the three below live on in the history. Going
    // back loads the next one from its address, hence the check that b still has its id.
    await settled(page, 'a', 3)
    await page.evaluate(() => life.openPage('/pages/b'))
    await page.goBack()
    await settled(page, 'a', 3)
    await page.goBack()
    await settled(page, 'b', 2)
    expect(await page.evaluate(() => life.getPages()[0]?.query)).toEqual({ id: '1' })
    await page.evaluate(() => life.goBack(2))
    await settled(page, 'one')
    // The relaunch leaves b with nothing below it. Back from there leads to two, its tab, by the
    // browser's button as well as by the app's own call.
    for (const leave of [() => page.goBack(), () => page.evaluate(() => life.goBack())]) {
      await page.evaluate(() => life.relaunch('/pages/b'))
      await settled(page, 'b')
      await leave()
      await settled(page, 'two')
    }
    await close()
  })

  it('takes two presses of back for one step while the page below still loads', async () => {
    const { page, close } = await open()
    await page.evaluate(async () => {
      for (const name of ['slow', 'a']) await life.openPage(`/pages/${name}`)
    })
    await settled(page, 'one slow a')
    await page.reload()
    await settled(page, 'a', 2)
    await page.evaluate(async () => {
      const step = () => new Promise((resolve) => window.addEventListener('popstate', resolve, { once: true }))
      history.back()
      // One press of back gives one popstate, so the second event comes from the app moving the
      // history itself. The next press then falls into the time while slow is loading, and it must
      // not lead on to one.
      await step()
      await step()
      history.back()
    })
    await settled(page, 'slow', 1)
    await close()
  })

  it('opens the page of the address: reloaded, typed or unknown', async () => {
    const { page, url, close } = await open()
    await page.evaluate(async () => {
      await life.openPage('/pages/a')
      await life.openPage('/pages/b?id=%E6%A3%8B')
    })
    await settled(page, 'one a b')
    await page.reload()
    await settled(page, 'b', 2)
    expect(await page.evaluate(() => life.getPages()[0]?.query)).toEqual({ id: '%E6%A3%8B' })
    // A typed address that is a tab replaces the whole list. One that is unknown or can't be
    // loaded leaves the pages as they were, and settled also checks that the address returns to
    // the page on top.
    await page.evaluate(() => (location.hash = '#/pages/two'))
    await settled(page, 'two')
    await page.evaluate(() => (location.hash = '#/pages/nowhere'))
    await settled(page, 'two')
    await page.evaluate(() => life.openPage('/pages/a'))
    await page.evaluate(() => (location.hash = '#/pages/broken'))
    await settled(page, 'two a')
    // A change of the hash alone would not load the app again. The detour through a blank page
    // makes the unknown address a fresh start, which falls back to one.
    await page.goto('about:blank')
    await page.goto(`${url}#/pages/nowhere`)
    await settled(page, 'one')
    await close()
  })

  it('leaves from the last page, or stays when there is nowhere to go', async () => {
    const { page, context, close } = await open()
    // The different query makes this a second document in the same tab, so back from its lowest
    // page leaves it for the first one.
    await page.goto(`${address}/?second`)
    await settled(page, 'one')
    await page.goBack()
    await page.waitForURL((url) => url.search === '')

    const opened = context.waitForEvent('page')
    // A new window has no history before the app. Going back there ends at depth 0, below the
    // lowest page, with the app still loaded; the next tap has to restore depth 1.
    await page.evaluate((url) => void window.open(url, '_blank', 'noopener'), address)
    const alone = await opened
    await alone.waitForFunction(() => 'life' in window)
    await settled(alone, 'one')
    const depth = () => alone.evaluate(() => JSON.stringify(history.state))
    await alone.goBack()
    expect(await depth()).toBe('{"kit":0}')
    await alone.touchscreen.tap(100, 100)
    await settled(alone, 'one')
    await close()
  })

  it('lets a frame take its own steps first', async () => {
    const { page, close } = await open()
    await page.evaluate(async () => {
      await life.openPage('/pages/a')
      await life.openPage('/pages/b')
      const frame = document.createElement('iframe')
      frame.src = URL.createObjectURL(new Blob(['frame'], { type: 'text/html' }))
      // The handler is set before the frame is added, since a frame begins to load when it enters
      // the document.
      const loaded = new Promise((resolve) => (frame.onload = resolve))
      document.querySelector('.kit-page:not([inert]) #same')?.append(frame)
      await loaded
    })
    await settled(page, 'one a b')
    const step = (name: string) => page.evaluate((hash) => {
      const inside = document.querySelector('iframe')?.contentWindow
      if (inside) inside.location.hash = hash
      return new Promise((resolve) => setTimeout(resolve, 50))
    }, name)
    // Both steps add entries to the history that the frame shares with the page. Back must first
    // take the frame from "second" to "first" and leave the three pages open.
    await step('first')
    await step('second')
    await page.evaluate(() => history.back())
    await page.waitForFunction(() => document.querySelector('iframe')?.contentWindow?.location.hash === '#first')
    await settled(page, 'one a b')
    // The frame goes with b while an entry of its own is still in the history; the press of back
    // after that must lead to one all the same.
    await page.evaluate(() => life.goBack())
    await settled(page, 'one a')
    await page.goBack()
    await settled(page, 'one')
    await close()
  })
})

describe('the phone', () => {
  it('gives a wide window a column, an upright one all of it', async () => {
    const { page, close } = await open()
    const sizes: number[][] = []
    for (const [width, height] of [[375, 812], [1280, 800], [812, 375], [800, 1200]] as const) {
      await page.setViewportSize({ width, height })
      sizes.push(await page.evaluate(() => {
        const { width: wide, height: high } = life.windowInfo()
        return [wide, high, document.querySelector('.kit-tab-page')?.clientHeight ?? 0]
      }))
    }
    // The numbers are width, height and the height of a tab page, which is 50 less than the window
    // each time because of the tab bar.
    expect(sizes).toEqual([[375, 812, 762], [600, 800, 750], [375, 375, 325], [800, 1200, 1150]])
    await close()
  })

  it('asks to be held upright, unless a video wants it sideways', async () => {
    const { page, close } = await open()
    const notice = page.getByText('请竖屏使用')
    const shown = async (width: number, height: number, landscape: boolean) => {
      await page.setViewportSize({ width, height })
      await page.evaluate((wanted) => life.lockOrientation(wanted), landscape)
      return notice.isVisible()
    }
    // The same window of 812 by 375 shows the notice or not depending on the lock. The larger 1280
    // by 800 shows none although it is wider than high.
    expect([await shown(375, 812, false), await shown(812, 375, false), await shown(812, 375, true)]).toEqual([false, true, false])
    expect(await shown(1280, 800, false)).toBe(false)
    await close()
  })

  it('tells once that the network has gone or come back', async () => {
    const { page, context, close } = await open()
    await page.evaluate(() => {
      life.onNetwork(({ online }) => life.log.push(`online ${online}`))
      life.log.length = 0
    })
    await context.setOffline(true)
    await page.waitForFunction(() => life.log.length > 0)
    expect(await page.evaluate(() => life.network())).toEqual({ online: false, type: 'none' })
    await context.setOffline(false)
    await page.waitForFunction(() => life.network().online && life.log.length > 1)
    // The whole log is compared, so a change reported twice would fail.
    expect(await page.evaluate(() => life.log)).toEqual(['online false', 'online true'])
    await close()
  })

  it('keeps a toast when the loading view goes; a masked one takes all taps', async () => {
    const { page, close } = await open()
    await page.evaluate(() => {
      // The filter drops the text for which it returns true. Neither that toast nor the empty one
      // may take the place of the one before them.
      life.filterToasts((text) => text === '请先登录')
      life.showLoading('加载中', true)
      life.toast('保存成功', { ms: 3000 })
      life.toast('请先登录')
      life.toast('')
      window.kitIsPatient = false
    })
    await page.getByText('加载中').waitFor()
    // Tells whether a tap at this point would reach the tab bar: not under the masked loading
    // view, but again once that has gone, with the toast still in sight.
    const under = () => page.evaluate(() => document.elementFromPoint(200, 790)?.closest('.kit-tabs') !== null)
    expect(await under()).toBe(false)
    await page.evaluate(() => life.hideLoading())
    await page.getByText('加载中').waitFor({ state: 'detached' })
    expect(await page.getByText('保存成功').isVisible()).toBe(true)
    expect(await under()).toBe(true)
    await page.getByText('保存成功').waitFor({ state: 'detached' })
    await close()
  })
})

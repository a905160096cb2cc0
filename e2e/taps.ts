import type { Locator, Page } from 'playwright-core'

/** How soon and how near the app takes a second tap for half of a double one. */
const doubleTapMs = 300
const reach = 20

interface Place {
  x: number
  y: number
}

/** All of them: the app hears none that are made in a frame, and remembers the one before. */
const taps = new WeakMap<Page, (Place & { at: number })[]>()
let isTaught = false

/**
 * Has all taps, clicks and presses of back wait for what a person sees first: that a dialog has closed, and what his last
 * tap at the same place, or his last press, has done.
 */
export function tapAsPeopleDo(page: Page): void {
  if (isTaught) return
  isTaught = true
  const locators: Locator = Object.getPrototypeOf(page.locator('html'))
  for (const way of ['click', 'dblclick'] as const) {
    const act = locators[way]
    locators[way] = async function (this: Locator, options) {
      const place = await look(this, options?.position)
      await act.call(this, options)
      if (place) taps.set(this.page(), [...recent(this.page()), { ...place, at: Date.now() }])
    }
  }
  // An emulated finger gets lost in a frame (Chromium 150), and stays for a long press when the machine is busy.
  locators.tap = locators.click
  const pages: Page = Object.getPrototypeOf(page)
  const { goBack, reload } = pages
  pages.goBack = async function (this: Page, options) {
    await addressFollows(this)
    return goBack.call(this, options)
  }
  // A step back that is still on its way cancels it.
  pages.reload = function (this: Page, options) {
    return reload.call(this, options).catch((error: Error) => {
      if (error.message.includes('ERR_ABORTED')) return reload.call(this, options)
      throw error
    })
  }
}

/** A press that closes something on a page is undone in the browser's history: another one in that moment gets lost. */
export async function addressFollows(page: Page): Promise<void> {
  await page.waitForFunction(() => {
    const shown = document.querySelector<HTMLElement>('.kit-page:not([inert])')?.dataset.page
    return !shown || !location.hash || location.hash.slice(2).split('?')[0] === shown
  })
}

const recent = (page: Page) => (taps.get(page) ?? []).filter(({ at }) => Date.now() - at < doubleTapMs)

async function look(target: Locator, position?: Place): Promise<Place | null> {
  const page = target.page()
  await page.locator('.kit-popup-leave-active').first().waitFor({ state: 'detached' })
  const box = await target.boundingBox()
  if (!box) return null
  const [x, y] = [box.x + (position?.x ?? box.width / 2), box.y + (position?.y ?? box.height / 2)]
  const before = recent(page).filter((tap) => Math.hypot(x - tap.x, y - tap.y) < reach).at(-1)
  if (before) await page.waitForTimeout(before.at + doubleTapMs - Date.now())
  return { x, y }
}

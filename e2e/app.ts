import { resolve } from 'node:path'
import { chromium, type Browser, type BrowserContext, type Page } from 'playwright-core'
import { findChromium } from '../tools/setup/browser.mjs'
import { patience } from './patience'
import { endService, serviceAddress } from './service'
import { tapAsPeopleDo } from './taps'

let browser: Promise<Browser> | null = null
/** All that each page has said. */
const logs = new WeakMap<Page, string[]>()

export { serviceAddress }

export interface OpenApp {
  page: Page
  context: BrowserContext
  url: string
  /** What the page logged as an error, and what it threw. */
  errors: string[]
  close(): Promise<void>
}

export interface OpenOptions {
  /** Another service than the file's own. */
  address?: string
  width?: number
  height?: number
  /** Another tab of the same browser profile. */
  context?: BrowserContext
  /** What the device remembers, as JSON. */
  stored?: Record<string, unknown>
  /** Before the first page of a fresh profile. */
  prepare?(context: BrowserContext): Promise<unknown>
}

/** Opens the app in a fresh browser profile at the size of a phone and waits for its first page. */
export async function openApp(path = '/', { address, width = 375, height = 812, context, stored, prepare }: OpenOptions = {}): Promise<OpenApp> {
  browser ??= chromium.launch({ executablePath: findChromium() ?? undefined })
  // Without motion: what slides away would still be found for a moment.
  const phone = { viewport: { width, height }, hasTouch: true, locale: 'zh-CN', reducedMotion: 'reduce' } as const
  const profile = context ?? (await (await browser).newContext(phone))
  profile.setDefaultTimeout(patience)
  await prepare?.(profile)
  const page = await profile.newPage()
  await page.addInitScript(() => void (window.kitIsPatient = true))
  tapAsPeopleDo(page)
  const errors: string[] = []
  const lines: string[] = []
  logs.set(page, lines)
  page.on('pageerror', (error) => errors.push(error.message))
  page.on('console', (message) => {
    lines.push(message.text())
    if (message.type() === 'error') errors.push(message.text())
  })
  const origin = address ?? (await serviceAddress())
  if (stored) await remember(page, origin, stored)
  await page.goto(origin + path)
  await page.locator('[data-page]').first().waitFor()
  return { page, context: profile, url: origin + path, errors, close: () => (context ? page.close() : profile.close()) }
}

/** Before the app starts: only a page of its own address can write what it reads. */
async function remember(page: Page, origin: string, stored: Record<string, unknown>): Promise<void> {
  const blank = `${origin}/blank`
  await page.route(blank, (route) => route.fulfill({ contentType: 'text/html', body: '<link rel="icon" href="data:,">' }), { times: 1 })
  await page.goto(blank)
  await page.evaluate((items) => {
    for (const [key, value] of Object.entries(items)) localStorage.setItem(key, JSON.stringify(value))
  }, stored)
}

/** Opens a page for a seeded person. */
export async function openAs(uid: number, path: string, { stored, ...options }: OpenOptions = {}): Promise<OpenApp> {
  const userinfo = await askDev(options.address ?? (await serviceAddress()), 'login', { uid })
  return openApp(`/#${path}`, { ...options, stored: { userinfo, ...stored } })
}

/** What the browser says when the user turns to another app, and back. */
export function setHidden(page: Page, hidden: boolean): Promise<void> {
  return page.evaluate((state) => {
    Object.defineProperty(document, 'visibilityState', { configurable: true, value: state })
    document.dispatchEvent(new Event('visibilitychange'))
  }, hidden ? 'hidden' : 'visible')
}

/** Has the buttons of a film stay for three more seconds, also when they were about to go. */
export function showFilmButtons(page: Page): Promise<void> {
  return page.locator('.surface').evaluate((surface: HTMLElement) => {
    if (!surface.closest('.idle')) surface.click()
    surface.click()
  })
}

/** Asks one of the service's helpers under "/dev/". */
export async function askDev<T>(address: string, helper: string, fields: object): Promise<T> {
  const reply = await fetch(`${address}/dev/${helper}`, { method: 'POST', body: JSON.stringify(fields) })
  const answer: { data: T } = await reply.json()
  return answer.data
}

/** What the open pages show and said last, for whoever looks into a failed test. */
export async function keepEvidence(test: string): Promise<void> {
  const pages = (await browser)?.contexts().flatMap((profile) => profile.pages()) ?? []
  for (const [index, page] of pages.entries()) {
    const picture = resolve(import.meta.dirname, '../node_modules/.cache/failed', `${test.replaceAll('/', ' ').slice(0, 60)} ${index + 1}.png`)
    await page.screenshot({ path: picture }).catch(() => undefined)
    console.error([`${page.url()} (${picture})`, ...(logs.get(page) ?? []).slice(-8)].join('\n  '))
  }
}

/** After a file: the browser stays for the next one. */
export async function closeAll(): Promise<void> {
  for (const profile of (await browser)?.contexts() ?? []) await profile.close()
  await endService()
}

import { chromium, type Browser, type BrowserContext, type Page } from 'playwright-core'
import { afterAll } from 'vitest'
import { findChromium } from '../tools/setup/browser.mjs'
import { startService, type RunningService } from './service'

let browser: Promise<Browser> | null = null
let service: Promise<RunningService> | null = null

/** The service of this test file. An account that signed in for another one, too, would be sent out here. */
export async function serviceAddress(): Promise<string> {
  service ??= startService()
  return (await service).address
}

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
  /** Before the first page of a fresh profile. */
  prepare?(context: BrowserContext): Promise<unknown>
}

/** Opens the app in a fresh browser profile at the size of a phone and waits for its first page. */
export async function openApp(path = '/', { address, width = 375, height = 812, context, prepare }: OpenOptions = {}): Promise<OpenApp> {
  browser ??= chromium.launch({ executablePath: findChromium() ?? undefined })
  // Without motion: what slides away would still be found for a moment.
  const phone = { viewport: { width, height }, hasTouch: true, locale: 'zh-CN', reducedMotion: 'reduce' } as const
  const profile = context ?? (await (await browser).newContext(phone))
  await prepare?.(profile)
  const page = await profile.newPage()
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(error.message))
  page.on('console', (message) => {
    if (message.type() === 'error') errors.push(message.text())
  })
  const url = (address ?? (await serviceAddress())) + path
  await page.goto(url)
  await page.locator('[data-page]').first().waitFor()
  return { page, context: profile, url, errors, close: () => (context ? page.close() : profile.close()) }
}

/** Opens a page for a seeded person. */
export async function openAs(uid: number, path: string, options: OpenOptions = {}): Promise<OpenApp> {
  const address = options.address ?? (await serviceAddress())
  const app = await openApp('/', options)
  const login = await askDev<object>(address, 'login', { uid })
  await app.page.evaluate((record) => localStorage.setItem('userinfo', JSON.stringify(record)), login)
  await app.page.goto(`${address}/?as=${uid}#${path}`)
  return app
}

/** Asks one of the service's helpers under "/dev/". */
export async function askDev<T>(address: string, helper: string, fields: object): Promise<T> {
  const reply = await fetch(`${address}/dev/${helper}`, { method: 'POST', body: JSON.stringify(fields) })
  const answer: { data: T } = await reply.json()
  return answer.data
}

afterAll(async () => {
  await (await browser)?.close()
  await (await service)?.kill()
  browser = null
  service = null
})

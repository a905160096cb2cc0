import { chromium, type BrowserContext, type Page } from 'playwright-core'
import { distFolder } from '../../e2e/service'
import { startService } from '../../service/testing/start'
import { findChromium } from '../setup/browser.mjs'

/** Fewer are quicker and say less. */
const runs = Number(process.env.RUNS ?? 11)

/** `isWorse`: than in the older build. */
export type Print = (line: string, isWorse?: boolean) => void

/** A page at a phone's size and sharpness, in a browser that knows nothing yet. */
export interface Phone {
  page: Page
  url: string
  /** A phone's processor is some four times slower than that of a desk. */
  slow(): Promise<void>
}

interface Build {
  context(): Promise<BrowserContext>
  url: string
}

interface Comparison<Name extends string> {
  /** What is printed for each figure, after `prefix`. */
  names: Readonly<Record<Name, string>>
  prefix?: string
  /** Folder of an older build. */
  older?: string
  /** Somebody who is signed in. */
  uid?: number
  sample(phone: Phone): Promise<Record<Name, number>>
  print: Print
}

/** Medians of this build; beside an older one both are measured by turns, since machines have moods. */
export async function measureByTurns<Name extends string>({ names, prefix = '', older, uid, sample, print }: Comparison<Name>): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined })
  const services = await Promise.all([distFolder('dist'), ...(older ? [older] : [])].map((appDist) => startService({ appDist })))
  // Nobody meets a service that hasn't opened its engines yet.
  for (const service of services) service.prepare()
  const builds = await Promise.all(services.map(async ({ url }): Promise<Build> => {
    const localStorage = uid ? [{ name: 'userinfo', value: await signIn(url, uid) }] : []
    const storageState = { cookies: [], origins: [{ origin: url, localStorage }] }
    return { url, context: () => browser.newContext({ viewport: { width: 375, height: 812 }, deviceScaleFactor: 3, hasTouch: true, storageState }) }
  }))
  const samples: Record<Name, number>[][] = builds.map(() => [])
  for (let run = 0; run < runs; run++) {
    for (const [index, { url, context }] of builds.entries()) {
      const phone = await context()
      // The compiler behind these scripts names functions by it, also those that run in the page.
      await phone.addInitScript({ content: 'globalThis.__name = (named) => named' })
      const page = await phone.newPage()
      const devtools = await phone.newCDPSession(page)
      const slow = async () => void (await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 }))
      samples[index].push(await sample({ page, url, slow }))
      await phone.close()
    }
  }
  for (const name in names) {
    const [now, before] = samples.map((each) => quartiles(each.map((figures) => figures[name])))
    const isWorse = before && now[1] > before[2]
    const compared = before ? ` (before ${before[1]}, mostly ${before[0]} to ${before[2]})${isWorse ? ': WORSE' : ''}` : ''
    print(`${prefix}${names[name]}: ${now[1]}${compared}`, isWorse)
  }
  await browser.close()
  for (const service of services) await service.close()
}

export async function signIn(url: string, uid: number): Promise<string> {
  const login = await fetch(`${url}/dev/login`, { method: 'POST', body: JSON.stringify({ uid }) })
  const { data } = (await login.json()) as { data: object }
  return JSON.stringify(data)
}

/** The lower one, the median and the upper one. */
function quartiles(values: number[]): number[] {
  const sorted = values.sort((a, b) => a - b)
  return [1, 2, 3].map((quarter) => Math.round(sorted[Math.floor((sorted.length * quarter) / 4)]))
}

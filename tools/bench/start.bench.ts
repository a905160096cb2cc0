import { chromium } from 'playwright-core'
import { distFolder } from '../../e2e/service'
import { startService } from '../../service/testing/start'
import { findChromium } from '../setup/browser.mjs'

const runs = 5

/** From a cold profile with the processor slowed four times. */
export async function bench(print: (line: string) => void): Promise<void> {
  const service = await startService({ appDist: distFolder('dist') })
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined })
  const samples: { script: number; paint: number; ready: number }[] = []
  for (let run = 0; run < runs; run++) {
    const context = await browser.newContext({ viewport: { width: 375, height: 812 }, hasTouch: true })
    // Counted by the page itself: whoever asks from outside waits for the slowed processor, too.
    await context.addInitScript({
      content: `requestAnimationFrame(function look() {
        if (document.querySelector('[data-page="pages/tabs/play"]')?.clientHeight) performance.mark('ready')
        else requestAnimationFrame(look)
      })`,
    })
    const page = await context.newPage()
    const devtools = await context.newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await page.goto(service.url)
    await page.waitForFunction(() => performance.getEntriesByName('ready').length > 0)
    const { script, paint, ready } = await page.evaluate(() => ({
      script: performance
        .getEntriesByType('resource')
        .filter((entry) => entry instanceof PerformanceResourceTiming && entry.name.endsWith('.js'))
        .reduce((sum, entry) => sum + (entry as PerformanceResourceTiming).encodedBodySize, 0),
      paint: performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? 0,
      ready: performance.getEntriesByName('ready')[0]?.startTime ?? 0,
    }))
    samples.push({ script, paint, ready })
    await context.close()
  }
  const middle = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0
  print(`scripts of the entry page: ${(middle(samples.map((sample) => sample.script)) / 1024).toFixed(0)} KB compressed (at most 150)`)
  print(`first paint: ${middle(samples.map((sample) => sample.paint)).toFixed(0)} ms`)
  print(`play tab can be tapped: ${middle(samples.map((sample) => sample.ready)).toFixed(0)} ms (aim 700)`)
  await browser.close()
  await service.close()
}

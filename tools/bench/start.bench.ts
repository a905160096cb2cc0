/*
 * Measures how the app starts: paint, first page, readiness, blocking and the size of its scripts.
 * A watcher put into the page before loading leaves performance marks there and logs each
 * milestone; start() waits for the log of the last one and then reads everything at once. This is
 * done for a visitor and for somebody signed in.
 */
import { measureByTurns, type Phone, type Print } from './by-turns'

const names = {
  paint: 'first paint, ms',
  seen: 'the first page is visible, ms',
  ready: 'it can be tapped, ms',
  blocking: 'blocking, ms',
  script: 'scripts until then, decoded, KB',
  sent: 'compressed, KB',
}

type Figures = Record<keyof typeof names, number>

/** Counted by the page itself: whoever asks from outside waits for the slowed processor, too. */
function watchStart(): void {
  // An entry is removed once its condition holds, so each milestone is marked a single time.
  const awaited = new Map<string, () => unknown>([
    ['seen', () => document.querySelector('.kit-page:not([hidden] *)')],
    ['ready', () => document.querySelector('[data-page="pages/tabs/play"]')],
  ])
  // A message posted in a frame's callback is handled as a task of its own after it, so the mark
  // doesn't fall before the callback's frame work.
  const drawn = new MessageChannel()
  drawn.port1.onmessage = ({ data }) => {
    performance.mark(data)
    console.debug(data)
  }
  // Asked in each frame, it would make the browser draw frames that nobody needs.
  new MutationObserver(() => {
    for (const [name, isThere] of awaited) {
      if (!isThere()) continue
      awaited.delete(name)
      requestAnimationFrame(() => drawn.port2.postMessage(name))
    }
  }).observe(document, { childList: true, subtree: true, attributes: true, attributeFilter: ['hidden'] })
  new PerformanceObserver((list) => {
    // A long task is one above 50 ms, and only the excess blocks: 120 ms count as 70.
    for (const { duration } of list.getEntries()) performance.mark('blocking', { detail: duration - 50 })
  }).observe({ type: 'longtask' })
}

async function start({ page, url, slow }: Phone): Promise<Figures> {
  // Has to be registered before the page is opened, or the watcher would miss the start.
  await page.addInitScript(watchStart)
  await slow()
  // Whoever asks the page runs scripts of his own in what he measures.
  const ready = page.waitForEvent('console', (message) => message.text() === 'ready')
  await page.goto(url)
  await ready
  // Blocking isn't cut off at readiness: long tasks in this time still count.
  await page.waitForTimeout(1500)
  return page.evaluate(() => {
    // A mark that is missing gives 0 instead of failing.
    const at = (name: string) => performance.getEntriesByName(name)[0]?.startTime ?? 0
    // Only scripts that had fully arrived before readiness count; those fetched ahead later are
    // left out.
    const scripts = performance
      .getEntriesByType('resource')
      .filter((entry) => entry instanceof PerformanceResourceTiming)
      .filter(({ name, responseEnd }) => name.endsWith('.js') && responseEnd < at('ready'))
    return {
      paint: at('first-contentful-paint'),
      seen: at('seen'),
      ready: at('ready'),
      blocking: performance.getEntriesByName('blocking').reduce((sum, entry) => sum + (entry as PerformanceMark).detail, 0),
      script: scripts.reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0) / 1024,
      sent: scripts.reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0) / 1024,
    }
  })
}

export const comparesBuilds = true

export async function bench(print: Print, older?: string): Promise<void> {
  print('the first start, with the processor slowed four times')
  await measureByTurns({ names, older, sample: start, print })
  await measureByTurns({ names, prefix: 'signed in, ', older, uid: 1004, sample: start, print })
}

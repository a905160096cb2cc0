/*
 * Measures how soon the sample board can be tapped, how it answers a tap, and what it leaves in
 * memory. The first part takes medians of several runs, each in a fresh context with a slowed
 * processor; the second opens and leaves the board many times in one page at full speed and
 * compares the heap. Times are taken inside the page, so the way to this process isn't in them.
 */
import { chromium, type Page } from 'playwright-core'
import { distFolder } from '../../e2e/service'
import { startService } from '../../service/testing/start'
import { findChromium } from '../setup/browser.mjs'

const runs = 7
const openings = 100
const top = '.kit-page:not([inert])'

/** On the sample page, at a phone's size and sharpness, with the processor slowed four times. */
export async function bench(print: (line: string) => void): Promise<void> {
  const service = await startService({ appDist: distFolder('dist-test') })
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined })
  // The processor is slowed only after the start page has settled, so loading the app isn't part
  // of any figure.
  const open = async (slowed: number) => {
    const context = await browser.newContext({ viewport: { width: 375, height: 812 }, deviceScaleFactor: 3, hasTouch: true })
    const page = await context.newPage()
    const devtools = await context.newCDPSession(page)
    await page.goto(service.url)
    await page.locator('[data-page="pages/tabs/play"]').waitFor()
    await page.waitForTimeout(2000)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowed })
    return { page, devtools, close: () => context.close() }
  }

  const samples: { first: number; later: number; selected: number; frames: number }[] = []
  for (let run = 0; run < runs; run++) {
    // The order matters: the first board has to be opened in a context that has shown none, and
    // play() needs the later board still open.
    const { page, close } = await open(4)
    const first = await openBoard(page)
    await leave(page)
    const later = await openBoard(page)
    samples.push({ first, later, ...(await play(page)) })
    await close()
  }
  // Sorts as numbers and takes the one in the middle: of 7 runs index 3, the fourth.
  const middle = (name: keyof (typeof samples)[number]) =>
    samples.map((sample) => sample[name]).sort((a, b) => a - b)[Math.floor(runs / 2)].toFixed(0)
  print(`first board can be tapped: ${middle('first')} ms (at most 700)`)
  print(`later boards: ${middle('later')} ms (at most 250)`)
  print(`from a tap to the frame with its selection: ${middle('selected')} ms`)
  print(`frames in a slide of 200 ms: ${middle('frames')}`)

  const { page, devtools, close } = await open(1)
  // Collects garbage first, so what is merely waiting to be freed doesn't count as growth. The
  // result is in KB.
  const heap = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1024
  }
  let before = 0
  for (let opening = 0; opening < openings; opening++) {
    await openBoard(page)
    await leave(page)
    // What is made only once has been made by then.
    if (opening === openings / 2) before = await heap()
  }
  const grown = ((await heap()) - before) / (openings / 2)
  print(`${openings} openings leave ${await page.locator('canvas').count()} canvases; the heap grows by ${grown.toFixed(1)} KB each`)
  await close()
  await browser.close()
  await service.close()
}

/** Milliseconds until the board takes taps. */
function openBoard(page: Page): Promise<number> {
  // The function runs in the page and can't see this module, so the selector is handed over as an
  // argument.
  return page.evaluate(async (ready) => {
    const start = performance.now()
    location.hash = '#/pages/samples/board'
    await new Promise<void>((resolve) => {
      const changes = new MutationObserver(() => {
        if (!document.querySelector(ready)) return
        changes.disconnect()
        resolve()
      })
      // Attributes are watched, too, because a board may become ready by a change of aria-busy
      // alone, without any new node.
      changes.observe(document.body, { subtree: true, childList: true, attributes: true })
    })
    return performance.now() - start
  }, `${top} .buttons[aria-busy=false]`)
}

async function leave(page: Page): Promise<void> {
  await page.locator(top).getByRole('button', { name: '返回' }).click()
  // Until the start page is on top again, the next openBoard() could take the board being left for
  // the new one.
  await page.locator(`${top}[data-page="pages/tabs/play"]`).waitFor()
}

/** A tap on a piece, then a move. */
async function play(page: Page): Promise<{ selected: number; frames: number }> {
  await page.waitForTimeout(1000)
  return page.evaluate(async (shown) => {
    const board = document.querySelector(`${shown} .game-board`)
    const { left = 0, top: above = 0, width = 0 } = board?.getBoundingClientRect() ?? {}
    const start = performance.now()
    // Both are shares of the width, also the one down: (48 + 78) / 720 = 0.175 and (59 + 78 * 9) /
    // 720 = 1.057, the point in column 1 and row 9, counted from 0.
    const press = { isPrimary: true, clientX: left + 0.175 * width, clientY: above + 1.057 * width }
    board?.dispatchEvent(new PointerEvent('pointerdown', press))
    // A callback runs before its frame is drawn; only the second one comes after the frame that
    // the tap has changed.
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    const selected = performance.now() - start
    const move = [...document.querySelectorAll<HTMLElement>(`${shown} button`)].find((button) => button.textContent === '走子')
    move?.click()
    // Frames are counted by their own timestamps, which run on the same clock as
    // performance.now(). A screen of 60 Hz gives about 12.
    const end = performance.now() + 200
    let frames = 0
    while ((await new Promise<number>(requestAnimationFrame)) < end) frames++
    return { selected, frames }
  }, top)
}

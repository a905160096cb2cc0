import { chromium, type Page } from 'playwright-core'
import { distFolder } from '../../e2e/service'
import { startService } from '../../service/testing/start'
import { findChromium } from '../setup/browser.mjs'

const runs = 7
const games = 200
/** What is made only once has been made by then. */
const warmGames = 20
const top = '.kit-page:not([inert])'
const mateInOne = '4k4/R8/1R7/9/9/9/9/9/9/3K5 w - - 0 0'

/** A game against the computer, at a phone's size and sharpness. */
export async function bench(print: (line: string) => void): Promise<void> {
  const service = await startService({ appDist: distFolder('dist-test') })
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined })

  /** Where a game is chosen, with everything that is fetched ahead. */
  async function openSetup(position?: string) {
    const context = await browser.newContext({ viewport: { width: 375, height: 812 }, deviceScaleFactor: 3, hasTouch: true })
    const page = await context.newPage()
    if (position) await page.clock.install()
    await page.goto(service.url)
    const login = await fetch(`${service.url}/dev/login`, { method: 'POST', body: JSON.stringify({ uid: 1004 }) })
    const { data } = (await login.json()) as { data: object }
    await page.evaluate(([user, fen]) => {
      localStorage.setItem('userinfo', JSON.stringify(user))
      if (fen) localStorage.setItem('aiEditFenResult', JSON.stringify({ fen, ts: Date.now() }))
    }, [data, position] as const)
    await page.reload()
    await page.locator(top).getByRole('button', { name: '人机对战' }).first().click()
    await page.locator(top).getByRole('button', { name: '开始挑战' }).waitFor()
    await page.waitForTimeout(2000)
    return { page, devtools: await context.newCDPSession(page), close: () => context.close() }
  }

  const firsts: number[] = []
  for (let run = 0; run < runs; run++) {
    const { page, devtools, close } = await openSetup()
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    firsts.push(await startGame(page))
    await close()
  }
  const middle = firsts.sort((a, b) => a - b)[Math.floor(runs / 2)].toFixed(0)
  print(`from the start button's tap to the board with its pieces, slowed four times: ${middle} ms (aim 320)`)

  const { page, devtools, close } = await openSetup(mateInOne)
  const heap = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1024
  }
  await startGame(page)
  let before = 0
  for (let game = 1; game <= games; game++) {
    await winGame(page)
    if (game === warmGames) before = await heap()
  }
  print(`${games} games in a row: the heap grows by ${(((await heap()) - before) / (games - warmGames)).toFixed(1)} KB each`)
  await close()
  await browser.close()
  await service.close()
}

/** Milliseconds until the frame that shows the pieces. */
function startGame(page: Page): Promise<number> {
  return page.evaluate(async (shown) => {
    const button = [...document.querySelectorAll<HTMLElement>(`${shown} button`)].find((each) => each.textContent?.includes('开始挑战'))
    const start = performance.now()
    button?.click()
    while (!document.querySelector('.game-board[aria-busy=false]')) await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, top)
}

/** And begins the next one. */
async function winGame(page: Page): Promise<void> {
  const board = page.locator(`${top} .game-board`)
  const { width = 0 } = (await board.boundingBox()) ?? {}
  for (const [x, y] of [[1, 2], [1, 0]]) {
    await board.click({ position: { x: ((48 + 78 * x) * width) / 720, y: ((59 + 78 * y) * width) / 720 } })
    await page.clock.fastForward(300)
  }
  await page.clock.fastForward(1500)
  await page.getByRole('button', { name: '再来一局' }).click()
  await page.clock.fastForward(500)
}

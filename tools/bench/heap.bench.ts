/*
 * Plays many short games in one page and prints how much the heap grows with each. A stored
 * position that is won in one move keeps a game to two taps, and a clock under the script's
 * control skips the waits. Growth is counted only from the end of the warm-up.
 */
import { chromium, type Page } from 'playwright-core'
import { distFolder } from '../../e2e/service'
import { startService } from '../../service/testing/start'
import { findChromium } from '../setup/browser.mjs'
import { signIn } from './by-turns'
import { openSetup, startGame, top } from './game.bench'

const games = 200
/** What is made only once has been made by then. */
const warmGames = 20
/**
 * The rook in column 1, row 2 goes up to row 0 and gives check, while the other one holds row 1.
 * winGame() taps just these squares, so position and taps have to be changed together.
 */
const mateInOne = '4k4/R8/1R7/9/9/9/9/9/9/3K5 w - - 0 0'
/** They compile for minutes what is played again and again, and the heap grows by their code. */
const withoutCompilers = '--js-flags=--no-opt --no-maglev --no-sparkplug'

/** What games in a row leave behind. */
export async function bench(print: (line: string) => void): Promise<void> {
  const service = await startService({ appDist: distFolder('dist-test') })
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: [withoutCompilers] })
  const context = await browser.newContext({ viewport: { width: 375, height: 812 }, deviceScaleFactor: 3, hasTouch: true })
  const page = await context.newPage()
  const devtools = await context.newCDPSession(page)
  // Installed before the app loads, so that its timers are on this clock from the start.
  await page.clock.install()
  await page.goto(service.url)
  // Storage belongs to an origin, so the page is opened first; the reload then starts the app with
  // the user and the position in place.
  await page.evaluate(([user, fen]) => {
    localStorage.setItem('userinfo', user)
    localStorage.setItem('aiEditFenResult', JSON.stringify({ fen, ts: Date.now() }))
  }, [await signIn(service.url, 1004), mateInOne] as const)
  await page.reload()
  await openSetup(page)
  const heap = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1024
  }
  await startGame(page)
  let before = 0
  for (let game = 1; game <= games; game++) {
    await winGame(page)
    // Read after game 20, so the growth is shared among the 180 that follow.
    if (game === warmGames) before = await heap()
  }
  const grown = (await heap()) - before
  await browser.close()
  await service.close()
  print(`${games} games in a row: the heap grows by ${(grown / (games - warmGames)).toFixed(2)} KB each`)
}

/** And begins the next one. */
async function winGame(page: Page): Promise<void> {
  const board = page.locator(`${top} .game-board`)
  const { width = 0 } = (await board.boundingBox()) ?? {}
  for (const [x, y] of [[1, 2], [1, 0]]) {
    // The position counts from the board's own corner, so its place on the screen isn't added.
    await board.click({ position: { x: ((48 + 78 * x) * width) / 720, y: ((59 + 78 * y) * width) / 720 } })
    await page.clock.fastForward(300)
  }
  // Jumps over the wait between the mate and the button for another game.
  await page.clock.fastForward(1500)
  await page.getByRole('button', { name: '再来一局' }).click()
  await page.clock.fastForward(500)
}

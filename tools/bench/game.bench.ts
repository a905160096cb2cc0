/*
 * Measures games against the computer: the first start, a second one in the same page, and a move
 * on that second board. The steps that open the setup and start a game are exported for other
 * benchmarks; openSetup() has to come first, since startGame() looks for the button it waits for.
 */
import type { Page } from 'playwright-core'
import { measureByTurns, type Phone, type Print } from './by-turns'

/**
 * Keeps a search to the page that isn't inert, as others with buttons of the same name may still
 * be in the document.
 */
export const top = '.kit-page:not([inert])'

const names = {
  first: 'from the start button to the first board with its pieces, ms',
  second: 'to the second one, ms',
  move: 'from a tap to the frame in which its piece moves, ms',
}

export const comparesBuilds = true

/** Games against the computer. */
export async function bench(print: Print, older?: string): Promise<void> {
  print('with the processor slowed four times')
  await measureByTurns({ names, older, uid: 1004, sample: openBoards, print })
}

async function openBoards({ page, url, slow }: Phone): Promise<Record<keyof typeof names, number>> {
  await page.goto(url)
  await openSetup(page)
  // Comes after the setup has loaded, so fetching ahead runs at full speed and only the start
  // itself is slowed.
  await slow()
  const first = await startGame(page)
  await page.waitForTimeout(2000)
  await page.locator(top).getByRole('button', { name: '返回' }).click()
  // Leaving a game has to be confirmed. This button is sought in the whole document, not in the
  // page on top.
  await page.getByRole('button', { name: '退出' }).click()
  await page.locator(top).getByRole('button', { name: '开始挑战' }).waitFor()
  await page.waitForTimeout(1000)
  const second = await startGame(page)
  await page.waitForTimeout(2000)
  return { first, second, move: await moveCannon(page) }
}

/** Where a game is chosen, with everything that is fetched ahead. */
export async function openSetup(page: Page): Promise<void> {
  await page.locator(top).getByRole('button', { name: '人机对战' }).first().click()
  await page.locator(top).getByRole('button', { name: '开始挑战' }).waitFor()
  await page.waitForTimeout(2000)
}

/** Milliseconds until the frame that shows the pieces. */
export function startGame(page: Page): Promise<number> {
  return page.evaluate(async (shown) => {
    const button = [...document.querySelectorAll<HTMLElement>(`${shown} button`)].find((each) => each.textContent?.includes('开始挑战'))
    // Taken before the finger comes down, so work that begins at the press counts as well.
    const start = performance.now()
    // A finger comes down first: the app leaves its work ahead then.
    button?.dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true }))
    button?.click()
    while (!document.querySelector(`${shown} .game-board[aria-busy=false]`)) await new Promise(requestAnimationFrame)
    // The board says it is ready before that state is drawn; one more frame lets it reach the
    // screen.
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, top)
}

/** Milliseconds from the second tap until the piece is seen somewhere else than on its square. */
function moveCannon(page: Page): Promise<number> {
  return page.evaluate(async (shown) => {
    const board = document.querySelector(`${shown} .game-board`)
    const canvas = board?.querySelector('canvas')
    const { left = 0, top: above = 0, width = 0 } = board?.getBoundingClientRect() ?? {}
    // The board is measured as 720 wide, with its first point at 48, 59 and 78 between points. At
    // a width of 360, column 1 and row 7 lie at 63 and 302.5.
    const spot = (x: number, y: number) => ({ x: ((48 + 78 * x) * width) / 720, y: ((59 + 78 * y) * width) / 720 })
    const tap = ({ x, y }: { x: number; y: number }) =>
      board?.dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true, clientX: left + x, clientY: above + y }))
    // Joins the pixels of a patch of 16 by 16 around the starting square into one string, so two
    // looks can be compared. The canvas counts device pixels, hence the ratio.
    const look = () => {
      const { x, y } = spot(1, 7)
      return canvas?.getContext('2d')?.getImageData(x * devicePixelRatio - 8, y * devicePixelRatio - 8, 16, 16).data.join()
    }
    // The timeout set in a frame's callback runs after that callback, so the loop leaves the
    // browser room to draw between two looks.
    const drawn = () => new Promise<void>((resolve) => void requestAnimationFrame(() => setTimeout(resolve)))
    tap(spot(1, 7))
    // The selection needs time to be drawn; otherwise its own change would be taken for the move.
    await new Promise((resolve) => void setTimeout(resolve, 1000))
    const resting = look()
    const start = performance.now()
    tap(spot(4, 7))
    while (look() === resting) await drawn()
    return performance.now() - start
  }, top)
}

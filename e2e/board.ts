import type { Page } from 'playwright-core'

/** The page that the user sees. */
export const top = '.kit-page:not([inert])'

/** A picture of the page with its pieces. */
export async function photograph(page: Page, quality: number): Promise<Buffer> {
  await page.locator(`${top} .game-board[aria-busy=false]`).waitFor()
  // Frames come late on a busy machine, and pieces slide for some of them.
  for (let frame = 0; frame < 30; frame++) await page.evaluate(() => new Promise(requestAnimationFrame))
  return page.screenshot({ type: 'jpeg', quality })
}

/** Taps points of its board as the user sees it. */
export async function move(page: Page, ...points: [number, number][]): Promise<void> {
  const board = page.locator(`${top} .game-board`)
  await board.locator('canvas').first().waitFor()
  const width = (await board.boundingBox())?.width ?? 0
  for (const point of points) {
    await board.click({ position: seen(point, width) })
    await page.waitForTimeout(60)
  }
}

/** Taps a point of it, whatever lies over the board. */
export async function tapThrough(page: Page, point: [number, number]): Promise<void> {
  const board = page.locator(`${top} .game-board`)
  await board.click({ position: seen(point, (await board.boundingBox())?.width ?? 0), force: true })
}

function seen([x, y]: [number, number], width: number): { x: number; y: number } {
  return { x: ((48 + 78 * x) * width) / 720, y: ((59 + 78 * y) * width) / 720 }
}

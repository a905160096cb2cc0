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
  const scale = ((await board.boundingBox())?.width ?? 0) / 720
  for (const [x, y] of points) {
    await board.click({ position: { x: (48 + 78 * x) * scale, y: (59 + 78 * y) * scale } })
    await page.waitForTimeout(60)
  }
}

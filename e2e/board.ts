import type { Page } from 'playwright-core'

/** The page that the user sees. */
export const top = '.kit-page:not([inert])'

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

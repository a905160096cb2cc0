import type { Page } from 'playwright-core'

/** The page that the user sees. */
export const top = '.kit-page:not([inert])'

/** A picture of the page when everything on it has come to rest. */
export async function photograph(page: Page, quality: number): Promise<Buffer> {
  await page.locator(`${top} .game-board[aria-busy=false]`).waitFor()
  const take = () => page.screenshot({ type: 'jpeg', quality })
  for (let before = await take(); ;) {
    await page.waitForTimeout(200)
    const photo = await take()
    if (photo.equals(before)) return photo
    before = photo
  }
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

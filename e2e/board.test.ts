/*
 * Tests the drawn board and the position editor in a real browser, on sample pages and in one
 * endgame. A canvas has no elements to look for, so the tests tap computed points, read a pixel,
 * or have the sample page compare its board and print the result as a line. placeOf turns points
 * of the game into pixels, from a board that is 720 units wide. The drawing engine arrives later
 * than the page, so tests wait for a canvas or for the end of aria-busy before they touch the
 * board.
 */
import type { Locator, Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { openApp, openAs, type OpenOptions } from './app'
import { photograph, top } from './board'

const engine = '**/static/libs/board-engine.js*'

/**
 * Waits until the buttons are no longer busy: a press before that could meet a board that isn't
 * drawn yet.
 */
async function openBoard(options?: OpenOptions) {
  const app = await openApp('/#/pages/samples/board', options)
  await app.page.locator(`${top} .buttons[aria-busy=false]`).waitFor()
  return app
}

function press(page: Page, name: string): Promise<void> {
  return page.locator(top).getByRole('button', { name, exact: true }).click()
}

/** Where a point of the board lies in its element, as the user sees it; the editor's board begins lower. */
async function placeOf(board: Locator, x: number, y: number, drop = 0) {
  const box = await board.boundingBox()
  // A margin of 48, eight gaps of 78 and 48 again make the 720. At a width of 360 the scale is
  // 0.5, so [4, 0] lies at x 180 and y 29.5, or y 77 with the editor's drop of 95.
  const scale = (box?.width ?? 0) / 720
  return { x: (48 + 78 * x) * scale, y: (59 + drop + 78 * y) * scale }
}

async function tap(board: Locator, x: number, y: number, drop = 0): Promise<void> {
  await board.click({ position: await placeOf(board, x, y, drop) })
}

describe('a board', () => {
  it('shows every position, whatever came before', async () => {
    const { page, errors, close } = await openBoard()
    await press(page, '检查')
    // Waits for busy first; otherwise the list could pass as finished before the check has begun.
    await page.locator('ol[aria-busy=true]').waitFor()
    await page.locator('ol[aria-busy=false]').waitFor()
    const lines = await page.locator('ol li').allInnerTexts()
    // An empty list would pass the next line without anything having been checked.
    expect(lines.length).toBeGreaterThan(5)
    expect(lines.filter((line) => !line.endsWith('：一致'))).toEqual([])
    expect(errors).toEqual([])
    await close()
  })

  it('fills its column, and shrinks until the page fits', async () => {
    const { page, close } = await openBoard()
    const size = () => page.locator('.game-board').evaluate((host) => [host.clientWidth, host.clientHeight])
    // The column is 16 pixels narrower than the screen. The height follows at 830 to 720, so 359
    // gives 414, and 768 gives 885 below.
    expect(await size()).toEqual([359, 414])
    await page.setViewportSize({ width: 1024, height: 1366 })
    await expect.poll(size).toEqual([768, 885])
    await page.setViewportSize({ width: 375, height: 568 })
    // On a short screen the height sets the limit: the board gets narrower than its column, so
    // that nothing is left to scroll.
    await expect.poll(async () => (await size())[0]).toBeLessThan(359)
    expect(await page.locator('.sample').evaluate((root) => root.scrollHeight - root.clientHeight)).toBe(0)
    await press(page, '比较')
    expect(await page.locator('ol li').allInnerTexts()).toEqual(['现在：一致'])
    await close()
  })

  it('lies between its players and above the tools, on every screen', async () => {
    const { page, close } = await openAs(1001, '/pages/practice/endgame-play?series=1&level=1')
    await page.getByText('轮到您走').waitFor()
    // Gives the top and bottom of each part in document order, rounded because layout may end in
    // fractions of a pixel.
    const edges = () => page.locator(`${top} :is(.seat, .game-board, nav)`).evaluateAll((parts) => parts.flatMap((part) => {
      const { top: upper, bottom } = part.getBoundingClientRect()
      return [Math.round(upper), Math.round(bottom)]
    }))
    for (const [width, height] of [[320, 568], [375, 812], [768, 1024]] as const) {
      await page.setViewportSize({ width, height })
      await expect.poll(async () => (await edges()).at(-1)).toBe(height)
      const found = await edges()
      // Numbers that are sorted already mean that no part overlaps the next. Eight of them stand
      // for four parts: two seats, the board and the tools.
      expect(found).toEqual([...found].sort((a, b) => a - b))
      expect(found).toHaveLength(8)
    }
    await close()
  })

  it('stands apart from another of the same page', async () => {
    const { page, close } = await openBoard()
    await press(page, '走子')
    await press(page, '再开一页')
    // The covered page stays in the document but needn't be visible, so being attached is enough.
    await page.locator('.kit-page[inert]').waitFor({ state: 'attached' })
    await page.locator(`${top} .buttons[aria-busy=false]`).waitFor()
    await press(page, '翻转')
    // On the flipped board the point seen at [1, 0] is [8 - 1, 9 - 0], hence 7,9; the list of the
    // first page stays empty.
    await tap(page.locator(`${top} .game-board`), 1, 0)
    expect(await page.locator('.taps').allInnerTexts()).toEqual(['', '7,9'])
    await press(page, '比较')
    await page.locator(top).getByRole('button', { name: '返回' }).click()
    await press(page, '比较')
    // One line and not two: the second page has taken its list and its canvas with it.
    expect(await page.locator('ol li').allInnerTexts()).toEqual(['现在：一致'])
    expect(await page.locator('.game-board canvas').count()).toBe(1)
    await close()
  })

  it('is drawn again when the phone has thrown its canvas away in the background', async () => {
    const { page, close } = await openBoard()
    // The opacity of the pixel in the middle: 255 when painted, 0 when cleared, undefined without
    // a canvas.
    const drawn = () => page.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('.game-board canvas')
      return canvas?.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data[3]
    })
    await expect.poll(drawn).toBe(255)
    await page.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('.game-board canvas')
      canvas?.getContext('2d')?.clearRect(0, 0, canvas.width, canvas.height)
      // The property must be configurable, or defining it again in the second round would throw.
      for (const hidden of [true, false]) {
        Object.defineProperty(document, 'visibilityState', { configurable: true, value: hidden ? 'hidden' : 'visible' })
        document.dispatchEvent(new Event('visibilitychange'))
      }
    })
    await expect.poll(drawn).toBe(255)
    await close()
  })

  it('ends with its page, and can begin again', async () => {
    const { page, close } = await openBoard()
    await press(page, '结束／重开')
    await expect.poll(() => page.locator('.game-board canvas').count()).toBe(0)
    await press(page, '结束／重开')
    await page.locator('.game-board canvas').waitFor()
    await press(page, '比较')
    expect(await page.locator('ol li').allInnerTexts()).toEqual(['现在：一致'])
    await close()
  })
})

describe('a drawing engine that does not arrive', () => {
  /** In a tab of its own: the first one has fetched the engine while it was idle. */
  async function openBlocked(refusals: number) {
    // The close of the first tab is handed on because it ends the whole profile; that of the
    // second would close its own tab alone.
    const { context, close } = await openApp('/#/pages/samples/index')
    let refused = 0
    // Counts the requests: with 2, the first two fail and the third goes through; with Infinity
    // none does.
    await context.route(engine, (route) => (++refused > refusals ? route.continue() : route.abort()))
    const { page } = await openApp('/#/pages/samples/board', { context })
    return { page, context, close }
  }

  it('is asked for again', async () => {
    const { page, close } = await openBlocked(2)
    await page.locator(`${top} .buttons[aria-busy=false]`).waitFor()
    await press(page, '比较')
    expect(await page.locator('ol li').allInnerTexts()).toEqual(['现在：一致'])
    await close()
  })

  it('is told, and still comes when the network does', async () => {
    const { page, context, close } = await openBlocked(Infinity)
    await page.getByText('棋盘初始化失败').waitFor()
    // Going off and on again makes the browser report that the network is back. The block is
    // lifted in between, so that a new request finds the engine.
    await context.setOffline(true)
    await context.unroute(engine)
    await context.setOffline(false)
    await page.locator(`${top} .buttons[aria-busy=false]`).waitFor()
    await close()
  })
})

describe('the position editor', () => {
  it('refuses what no game could bring, each with its reason', async () => {
    const { page, close } = await openApp('/#/pages/samples/editor')
    const board = page.locator('.game-board')
    await board.locator('canvas').waitFor()
    const go = async (from: [number, number], to: [number, number]) => {
      await tap(board, ...from, 95)
      await tap(board, ...to, 95)
    }
    // Before the river a red soldier may stand on x 0, 2, 4, 6 or 8, the odd files from 1 to 9; x
    // 1 is an even one.
    await go([0, 6], [1, 6])
    await page.getByText('兵未过河前只能在奇数列').waitFor()
    await tap(board, 0, 6, 95)
    // Black's king stands on [4, 0], so the rook would have to capture it.
    await go([0, 9], [4, 0])
    await page.getByText('不能吃将').waitFor()
    await tap(board, 0, 9, 95)
    // Clearing leaves the two kings on [4, 0] and [4, 9] with nothing between them, which the
    // rules forbid.
    await press(page, '清空棋盘')
    await press(page, '完成')
    await page.getByText('FEN 校验失败：将帅照面').waitFor()
    await go([4, 0], [3, 0])
    // Row 10.4 lies below the last row, 9: a spare red rook is picked up there and set in the
    // corner.
    await go([0, 10.4], [0, 9])
    await press(page, '完成')
    expect(await page.locator('output').innerText()).toBe('3k5/9/9/9/9/9/9/9/9/R3K4 w')
    await close()
  })

  it('moves the piece that a finger drags, whichever was picked before', async () => {
    const { page, close } = await openApp('/#/pages/samples/editor')
    const board = page.locator('.game-board')
    await board.locator('canvas').waitFor()
    const drag = async (from: [number, number], to: [number, number]) => {
      // Hovering moves the mouse without a click, so pressing, moving and letting go stay separate
      // steps.
      await board.hover({ position: await placeOf(board, ...from, 95) })
      await page.mouse.down()
      await board.hover({ position: await placeOf(board, ...to, 95) })
      await page.mouse.up()
    }
    // Picks black's knight, which must stay where it is although the drags take hold of other
    // pieces.
    await tap(board, 1, 0, 95)
    // Row -1.2 is above the board, and a piece dropped there is taken off: the FEN below begins
    // with 1n, without the rook.
    await drag([0, 0], [0, -1.2])
    await drag([7, 9], [6, 7])
    await press(page, '完成')
    expect(await page.locator('output').innerText()).toBe('1nbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C4NC1/9/RNBAKAB1R w')
    await close()
  })
})

it('is read from a photo of it', async () => {
  const { page, errors, close } = await openApp('/#/pages/samples/editor')
  const bar = (name: string) => page.locator(top).getByRole('button', { name })
  // Taken while the pieces still stand, since the cleared board is to be filled from this picture.
  const photo = await photograph(page, 60)
  await bar('清空棋盘').click()
  // The new name of the button shows that the board was cleared, so a later 清空棋盘 can't be left
  // over from before.
  await bar('摆满棋盘').waitFor()
  await bar('拍照识谱').click()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByRole('button', { name: '从相册选择' }).click()])
  await chooser.setFiles({ name: 'board.jpg', mimeType: 'image/jpeg', buffer: photo })
  // Only the whole start position can be cleared.
  await bar('清空棋盘').waitFor()
  expect(errors).toEqual([])
  await close()
})

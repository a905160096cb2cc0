/*
 * Follows a player through the practice guide: from a mistake in his own game to a drill on it,
 * and through the library of openings. Both tests share one app, signed in as 1002, which the
 * first one opens, so the second cannot run alone. Data is prepared and requests are counted at
 * the service, past the page.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SavedRecord } from '@/core/protocol/records'
import { Client } from '../service/testing/client'
import { askDev, openAs, serviceAddress, type OpenApp } from './app'

let app: OpenApp
let address: string

beforeAll(async () => {
  address = await serviceAddress()
})
// If the first test fails before it has opened the app, there is nothing to close.
afterAll(() => app?.close())

/** What is on the page that is on top now. */
const on = (route: string) => app.page.locator(`[data-page="pages/${route}"]`).last()

async function go(path: string): Promise<void> {
  // Going by way of an empty page forces a full load; two addresses that differ only after the #
  // would not cause one.
  await app.page.goto('about:blank')
  await app.page.goto(`${address}/#${path}`)
}

it('finds in a reviewed game what cost it, and lets that very move be played better', async () => {
  await askDev(address, 'give', { uid: 1002, aiMembership: 30 })
  const client = new Client(address)
  await client.enterAs(1002)
  // Red's chariot leaves the other one alone, which it could have taken.
  const { data } = await client.request<SavedRecord>('ws.wsHandler.saveChess', {
    fen: '3k1a3/4a4/4b4/9/r7R/9/9/4B4/4A4/4KA3 w', moves: ' 8485 1 0 0 0414 2 1 1 4765 3 2 2',
    newnotes: '[]', source: 'man_machine', chessid: '', computer: 'black', level: 3, result: 2, reason: '认输',
  })
  client.close()
  // Somebody can be entered once.
  app = await openAs(1002, '/pages/analyse/report', { stored: { reportHandoff: { kind: 'chessid', chessid: data.chessid, mySide: 'red' } } })
  const { page } = app
  // A disabled tab does not match, so this waits until there is a report. The guide is opened only
  // then, as it has to list the mistake.
  await page.locator('[role=tab]:not([aria-disabled=true])', { hasText: '报告' }).waitFor()

  await go('/pages/practice/guide?cateType=user_s')
  const tutor = on('practice/guide')
  await tutor.getByRole('tab', { name: '残局' }).tap()
  await tutor.getByRole('button', { name: '车类 1' }).tap()
  await tutor.getByRole('button', { name: /^先负/ }).tap()
  await tutor.getByRole('button', { name: '失误练习' }).tap()

  const drill = on('practice/mistake-drill')
  const play = async (...points: [number, number][]) => {
    const board = drill.locator('.game-board')
    // Points are given on a board 720 wide and scaled to the one shown. At a width of 360 the
    // scale is 0.5, and [8, 4] lies at (336, 185.5).
    const scale = ((await board.boundingBox())?.width ?? 0) / 720
    for (const [x, y] of points) {
      await board.click({ position: { x: (48 + 78 * x) * scale, y: (59 + 78 * y) * scale } })
      await page.waitForTimeout(50)
    }
  }
  await drill.getByText('第 1/1 题 · 红方走 · 车类 失误列表').waitFor()
  await drill.getByText('走出你认为最好的一着').waitFor()
  // The very move of the saved game, 8485: the chariot steps down from the right edge of the
  // board.
  await play([8, 4], [8, 5])
  await drill.getByText(/^评级「[差错]」 · 正解：车一平九$/).waitFor()
  await drill.getByRole('button', { name: '重试' }).tap()
  // Along the row to the other edge, where black's chariot stands. This is 车一平九, from red's file
  // one to his file nine.
  await play([8, 4], [0, 4])
  await drill.getByText('✓ 答对了！命中引擎首选').waitFor()
  await drill.getByRole('button', { name: '续弈' }).tap()
  await on('lesson/practice').getByText('轮到您走').waitFor()
  expect(app.errors).toEqual([])
})

it('goes down the library of openings to its games, and back without asking again', async () => {
  const asked = () => askDev<unknown[]>(address, 'log', { op: 'tree.treeHandler.getUserKjCategories' })
  await go('/pages/practice/guide?cateType=players')
  const library = on('practice/guide')
  const sheet = library.getByRole('dialog')
  // A name may also match a button that is hidden at the moment, so only visible ones count.
  const shown = (name: RegExp) => sheet.getByRole('button', { name }).filter({ visible: true }).first()
  await library.getByRole('button', { name: /^中炮局 / }).tap()
  // The space at the end keeps this apart from the entry 中炮对屏风马棋谱, which begins alike.
  await shown(/^中炮对屏风马 /).waitFor()
  const before = (await asked()).length
  // A dropped request for the games must not stop the user: their list still has to appear.
  await askDev(address, 'fail', { op: 'tree.treeHandler.getChessesByCid', drop: true })
  await shown(/^中炮对屏风马棋谱/).tap()
  await shown(/^【1】/).waitFor()
  await sheet.getByRole('button', { name: '返回' }).tap()
  await shown(/^中炮对屏风马 /).waitFor()
  // The log keeps growing, so it is compared with its length from before: going back must use what
  // was already fetched.
  expect((await asked()).length).toBe(before)
  await sheet.getByRole('button', { name: '返回' }).tap()
  await expect.poll(() => sheet.count()).toBe(0)
})

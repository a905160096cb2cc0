/*
 * Plays rated games between two browsers that talk to one service. `playing` first seats both
 * people and makes the opening moves through plain clients, which is quicker than tapping, and
 * then `enterRoom` opens the room for each of them. From there the tests act on one screen and
 * wait for the effect on the other. Who gets red is up to the service, so the tests speak of `red`
 * and `black` and not of user numbers.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { Client } from '../service/testing/client'
import { openAs, serviceAddress, type OpenApp } from './app'
import { move, tapThrough, top } from './board'

/** An opening as a course shows it, and a little more. */
const facingCannons = ['7747', '7242', '7967', '7062', '8979', '8081', '1927', '8131', '6665', '1022', '2625', '0304', '0605', '0405']
const quiet = ['0605', '0304', '2625', '2324', '4645', '4344']

/** Two people with a rated game before them, some plies after its beginning. */
async function playing(uids: [number, number], plies = quiet): Promise<{ red: OpenApp; black: OpenApp }> {
  // Every ply must be legal when its turn comes, because any answer but errno 0 fails the test.
  // Pass an even number of plies if red is to move first on the screen.
  const address = await serviceAddress()
  const clients = uids.map(() => new Client(address))
  for (const [index, client] of clients.entries()) {
    await client.enterAs(uids[index])
    await client.request('game.gameHandler.matchTable', { game_id: 'xiangqi', type: 'qlcp', playercount: 2, extend_createsetting: { time_rule: null } })
  }
  const room = async () => {
    const { data } = await clients[0].request<{ playData: { roomID: number; chessid_map: string; players: { uid: number }[] } }>('game.gameHandler.getPlayData')
    return data.playData
  }
  const { roomID, players } = await room()
  for (const [index, ply] of plies.entries()) {
    const [x1, y1, x2, y2] = [...ply].map(Number)
    // `players` begins with red, whichever of the two `uids` that is.
    const mover = clients[uids.indexOf(players[index % 2].uid)]
    // The board's text is fetched anew for each ply, as it belongs to the position before the
    // move.
    const move_chess_data = { from_pos: { x: x1, y: y1 }, to_pos: { x: x2, y: y2 }, board: (await room()).chessid_map }
    expect((await mover.request('game.gameHandler.chessMove', { roomID: String(roomID), move_chess_data })).errno).toBe(0)
  }
  // The clients leave before the same people come in with their browsers.
  for (const client of clients) client.close()
  const [red, black] = await Promise.all(players.map(({ uid }) => enterRoom(uid, roomID)))
  return { red, black }
}

async function enterRoom(uid: number, roomID: number): Promise<OpenApp> {
  const args = { mode: 'qlcp', roomID: String(roomID), seated: '1' }
  const phone = await openAs(uid, '/pages/play/room', {
    stored: { ruleHide: 1 },
    // An init script runs before the page's own scripts, on every load. The room is therefore
    // known when the app starts, and the check of the hash keeps it from being put back when
    // another page is opened.
    prepare: (context) => context.addInitScript((room) => {
      if (location.hash === '#/pages/play/room') sessionStorage.setItem('__room_args', JSON.stringify(room))
    }, args),
  })
  await phone.page.locator(`${top} .game-board canvas`).first().waitFor()
  // The board and the clock must both be there before a test begins to tap.
  await phone.page.locator(`${top} [aria-label="步时"]`).first().waitFor()
  return phone
}

async function press(page: Page, name: string): Promise<void> {
  await page.locator(top).getByRole('button', { name, exact: true }).first().click()
}

async function choose(page: Page, name: string): Promise<void> {
  await press(page, '菜单')
  await page.getByRole('menuitem', { name }).click()
}

/** It is his turn: his clock has a colour. */
function turnOf(page: Page) {
  // This is a locator, not an answer: callers wait for it or count it. Each player sees himself at
  // the bottom.
  return page.locator(`${top} .bottom.active`)
}

it('is a whole game: a talk, a take-back, mate, the same numbers for both, and another one by one tap each', async () => {
  // Red's cannon now stands on (4, 3), and the other waits on (1, 4). Moving that one to (4, 4)
  // gives mate: it fires over the first, and whatever steps between them and the king serves the
  // first as a screen.
  const { red, black } = await playing([1001, 1002], ['7747', '0304', '4743', '0405', '1714', '8384'])
  await press(red.page, '聊天')
  await press(red.page, '快捷语')
  // What is said aloud, and the end of the game, are seen for a moment only.
  const heard = black.page.getByRole('status').getByText('宁失一子，不失一先！').waitFor()
  await red.page.getByText('宁失一子，不失一先！').click()
  await heard

  await move(red.page, [8, 6], [8, 5])
  await turnOf(black.page).waitFor()
  await choose(red.page, '悔棋')
  await black.page.getByText('对方请求悔棋，是否同意？').waitFor()
  await press(black.page, '同意')
  // The mate below needs red to move, so the pawn's step must really be taken back.
  await turnOf(red.page).waitFor()

  // Left open, it makes way for the result.
  await black.page.locator(top).getByRole('button', { name: /聊天$/ }).click()
  // How the game stands keeps nobody from moving.
  await red.page.locator(top).getByRole('button', { name: /局势$/ }).click()
  await red.page.getByRole('dialog', { name: '局势分析图' }).waitFor()
  await tapThrough(red.page, [1, 4])
  const told = [red, black].map(({ page }) => page.locator('img[src*="gameCheckmate"]').waitFor())
  await Promise.all([...told, move(red.page, [4, 4])])
  await red.page.getByAltText('胜', { exact: true }).waitFor()
  await black.page.getByAltText('负', { exact: true }).waitFor()
  const gain = async ({ page }: OpenApp) => Number(await page.locator(`${top} dd`).nth(1).textContent())
  expect(await gain(red)).toBeGreaterThan(0)
  // What one wins the other loses, to the same number.
  expect(await gain(black)).toBe(-(await gain(red)))

  for (const { page } of [red, black]) {
    // Somebody who has risen a level gets this dialog, and its button takes the place of 再来一局.
    // Either way it is one tap.
    const upgrade = page.getByRole('dialog', { name: '恭喜升级' }).getByRole('button', { name: '继续' })
    await ((await upgrade.count()) > 0 ? upgrade.click() : press(page, '再来一局'))
  }
  for (const { page } of [red, black]) await page.locator(`${top} [aria-label="步时"]`).first().waitFor()
  // Nobody plays against himself, nor against a bot.
  const names = await Promise.all([red, black].map(({ page }) => page.locator(`${top} .name b`).allTextContents()))
  // Each has himself in the other place of the list, so one list is the reverse of the other.
  expect(names[0]).toEqual([...names[1]].reverse())
  expect([...red.errors, ...black.errors]).toEqual([])
  await Promise.all([red.close(), black.close()])
})

it('waits for who has lost his network or closed the app, and goes on where it stood', async () => {
  const { red, black } = await playing([1006, 1007])
  await red.context.setOffline(true)
  await move(red.page, [7, 7], [6, 7])
  await red.page.getByText('网络波动，拼命走子中…').waitFor()
  // Long enough to show that the move stays with red for as long as the network is away.
  await red.page.waitForTimeout(16_000)
  expect(await turnOf(black.page).count()).toBe(0)
  // The move has waited, and isn't made again.
  await red.context.setOffline(false)
  await turnOf(black.page).waitFor()

  // The app is closed while the other one moves. A new tab knows nothing of the room.
  await red.page.evaluate(() => sessionStorage.clear())
  await red.page.goto('about:blank')
  // Counted as black sees his board: (7, 9) to (6, 7) is the ply 1022 in the notation above.
  await move(black.page, [7, 9], [6, 7])
  // Without the room in the hash, the init script puts nothing back. The way into the game has to
  // come from the service.
  await red.page.goto(await serviceAddress())
  await red.page.getByRole('button', { name: '返回对局' }).click()
  await turnOf(red.page).waitFor()

  await choose(black.page, '离开')
  // Black thinks better of it and stays seated, so that it is red's leaving that decides the game.
  await press(black.page, '取消')
  await choose(red.page, '离开')
  await press(red.page, '退出')
  await black.page.getByText('红方离开').first().waitFor()
  await black.page.getByAltText('胜', { exact: true }).waitFor()
  await red.page.locator('[data-page="pages/play/room"]').waitFor({ state: 'detached' })
  await Promise.all([red.close(), black.close()])
})

it('leads who has lost to the course that knows his opening, at the section that shows it', async () => {
  // Fourteen plies, so it is red's turn when he resigns.
  const { red, black } = await playing([1003, 1004], facingCannons)
  await choose(red.page, '认输')
  await press(red.page, '确定')
  await red.page.getByText('布局分类：顺炮直车对横车').waitFor()
  // So short a game has no middle and no end to draw.
  expect(await red.page.locator('.game-chart').isVisible()).toBe(false)
  await red.page.getByRole('button', { name: '顺炮：针锋相对' }).click()
  // Opening the course isn't enough: the section being played must be the one named in the
  // classification.
  await red.page.locator(`${top} .playing`).getByText('直车对横车').waitFor()
  await Promise.all([red.close(), black.close()])
})

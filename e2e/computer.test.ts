/*
 * Plays whole games against the computer by taps on the board, from the play tab to the result.
 * The small helpers wait for what the room shows, the user's turn or the number of plies, before
 * they go on, so the tests don't depend on how long the computer thinks. Each test signs in an
 * account of its own, because games, free analyses and uncounted results are kept between reloads.
 * Some tests break the network or let the service refuse a request, then check that nothing is
 * lost or done twice.
 */
import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { askDev, openAs, serviceAddress } from './app'
import { move, top } from './board'

const room = '.kit-page[data-page="pages/play/ai-room"]'
const first = '/pages/tabs/play'

/** Somebody else takes the phone. */
async function signIn(page: Page, uid: number): Promise<void> {
  // Only the user entry is replaced; the rest of the storage stays, as on a shared phone. The
  // running app learns of it by the reload.
  const userinfo = await askDev(await serviceAddress(), 'login', { uid })
  await page.evaluate((user) => localStorage.setItem('userinfo', JSON.stringify(user)), userinfo)
  await page.reload()
}

/** A position that the user has just set up. */
function edited(fen: string): Record<string, unknown> {
  // The caller gives the board and the side to move, such as `… w`, and the remaining fields are
  // added here.
  return { aiEditFenResult: { fen: `${fen} - - 0 0`, ts: Date.now() } }
}

async function press(page: Page, name: string): Promise<void> {
  await page.locator(top).getByRole('button', { name }).first().click()
}

/** From the play tab into a game by taps; `computer` is the side that the computer gets. */
async function challenge(page: Page, computer: '红' | '黑'): Promise<void> {
  await press(page, '人机对战')
  const sides = page.locator(top).getByRole('button', { name: /^您执/ })
  // The button names both sides and swaps them when clicked. If it says that the computer has
  // black and red is asked for, one click is enough; if it already fits, a click would spoil it.
  if (!(await sides.textContent())?.includes(`电脑执${computer}`)) await sides.click()
  await press(page, '开始挑战')
  await page.locator(`${room} .game-board canvas`).waitFor()
}

/** The user moves as soon as it is his turn. */
async function play(page: Page, ...points: [number, number][]): Promise<void> {
  await page.locator(room).getByText('轮到您走').waitFor()
  await move(page, ...points)
}

async function plies(page: Page, count: number): Promise<void> {
  // Without `exact`, a wait for 2 plies would also be content with 12.
  await page.locator(room).getByText(`${count}步`, { exact: true }).waitFor()
}

describe('a game against the computer', () => {
  it('goes from the play tab to the result by taps, and on to the next', async () => {
    // Red, the computer, has one legal move: its king can't step up into the rook's row nor left
    // to face the other king, so it goes right. The user sees the board from black's side, where
    // the rook stands at 7,9. Moving it to 7,0 gives check along the king's row, while the other
    // rook holds the row above: mate in one round.
    const { page, errors, close } = await openAs(1002, first, { stored: edited('1r1k5/9/9/9/9/9/9/9/r8/4K4 w') })
    await challenge(page, '红')
    await plies(page, 1)
    // It says so for a second.
    await Promise.all([page.locator('img[src*="gameCheckmate"]').waitFor(), play(page, [7, 9], [7, 0])])
    await page.getByAltText('胜', { exact: true }).waitFor()
    await page.getByText('人机对战，共1回合，绝杀').waitFor()
    await press(page, '分享')
    await page.getByRole('button', { name: '楚河渔翁' }).tap()
    await press(page, '发送')
    await page.getByText('已发送').waitFor()

    await press(page, '再来一局')
    await plies(page, 1)
    await play(page, [7, 9], [7, 0])
    await page.getByAltText('胜', { exact: true }).waitFor()
    await press(page, '复盘')
    await page.getByText('分析完成').waitFor()
    await page.getByRole('tab', { name: '报告' }).click()
    await page.getByText('先负').waitFor()
    expect(errors).toEqual([])
    await close()
  })

  it('loses nothing without a network, and plays nothing twice', async () => {
    const { page, context, close } = await openAs(1004, first)
    await challenge(page, '黑')
    await context.setOffline(true)
    // The wait for the thinking notice starts along with the move, so that it can't come and go
    // unseen.
    await Promise.all([page.locator(room).getByText('思考中').waitFor(), play(page, [1, 7], [4, 7])])
    await plies(page, 1)
    expect(await page.getByRole('button', { name: '悔棋' }).isDisabled()).toBe(true)
    // Four seconds without a line give the app time to try in vain. The later pause of 2.5 seconds
    // would reveal a second answer to the same move, as the count would go beyond 2.
    await page.waitForTimeout(4000)
    await context.setOffline(false)
    await plies(page, 2)
    await page.waitForTimeout(2500)
    await plies(page, 2)

    // Opens the analysis, then closes it by the button that carries the number of free ones left.
    // With '2' it must read 2 and the closing word; with '' no number may stand there.
    const analyse = async (left: string) => {
      await press(page, '分析')
      await page.locator(top).getByRole('button', { name: new RegExp(`^${left}\\s*收起$`) }).click()
    }
    await press(page, '悔棋')
    await plies(page, 0)
    // One position is paid for once.
    for (const left of ['2', '2']) await analyse(left)
    await play(page, [1, 7], [4, 7])
    await plies(page, 2)
    await analyse('1')
    await press(page, '悔棋')
    await plies(page, 0)
    // The numbers run 2, 2, 1 and then none. Going back to the opening position after another one
    // was analysed uses up the last, so the next attempt is turned down.
    await analyse('')
    await play(page, [1, 7], [4, 7])
    await plies(page, 2)
    await press(page, '分析')
    await page.getByText('免费分析次数已用完').waitFor()
    await close()
  })

  it('counts a game that the service could not take at once, after other accounts and restarts', async () => {
    const { page, close } = await openAs(1005, first)
    await challenge(page, '黑')
    await play(page, [1, 7], [4, 7])
    await plies(page, 2)
    const counting = 'chess/ai_rank_set'
    // This has to be set before the user resigns, because the end of the game sends the result. A
    // hundred refusals outlast the repeated tries, until `times: 0` lifts them.
    await askDev(await serviceAddress(), 'fail', { op: counting, errno: 50000, times: 100 })
    await press(page, '菜单')
    await page.getByRole('menuitem', { name: '认输' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
    await page.getByAltText('负', { exact: true }).waitFor()
    const kept = () => page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('__velk_kept__')).length)
    expect(await kept()).toBe(1)
    await signIn(page, 1006)
    await askDev(await serviceAddress(), 'fail', { op: counting, times: 0 })
    await page.reload()
    // The service would accept the result by now, but 1006 is signed in. The second gives a wrong
    // delivery time to happen; the entry must still be there, and goes only when 1005 is back.
    await page.waitForTimeout(1000)
    expect(await kept()).toBe(1)
    await signIn(page, 1005)
    await expect.poll(kept).toBe(0)
    await close()
  })

  it('waits where it was left, for its own player only', async () => {
    const { page, close } = await openAs(1007, first)
    await challenge(page, '黑')
    await play(page, [1, 7], [4, 7])
    await plies(page, 2)
    await press(page, '设置')
    // The switch turns the board around, and that has to survive the reload. A point x,y is then
    // found at 8-x,9-y: the cannon played to 4,7 is tapped at 4,2.
    await page.getByRole('switch').first().click()
    await page.getByRole('button', { name: '关闭' }).click()
    await page.reload()
    await plies(page, 2)
    // Red sits at the top now, with its cannon in the middle.
    await play(page, [4, 2], [3, 2])
    await plies(page, 4)

    // The other account is offered a new game instead of this one, and its visit must leave the
    // four plies of 1007 untouched.
    await signIn(page, 1008)
    await page.getByRole('button', { name: '开始挑战' }).waitFor()
    await signIn(page, 1007)
    await plies(page, 4)

    await press(page, '菜单')
    await page.getByRole('menuitem', { name: '认输' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
    await page.getByAltText('负', { exact: true }).waitFor()
    // The second tap of an impatient finger finds the bar of the next game.
    await page.getByRole('button', { name: '再来一局' }).dblclick()
    // The double tap may start the next game but mustn't reach a button there as well, so the new
    // board has to be still at 0.
    await plies(page, 0)
    await page.getByRole('button', { name: '提示关' }).waitFor()
    await press(page, '返回')
    await page.getByRole('dialog').getByRole('button', { name: '退出' }).click()
    await page.getByRole('button', { name: '开始挑战' }).waitFor()
    await close()
  })
})

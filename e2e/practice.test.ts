/*
 * Plays endgame levels, classic endings and course positions on the app's board and checks that
 * progress is kept for the right person, also without a network. Solutions of the levels aren't
 * written down: forcedMate finds them with the app's own rules in the table that the app ships.
 * Where a test needs an earlier state, it is handed to openAs as stored progress, and the
 * service's log tells what has been reported.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { isSideInCheck, legalMoves } from '@/rules/legality'
import { parseIccsMove } from '@/rules/move-text'
import { parsePosition, positionAfter, type Position } from '@/rules/position'
import { askDev, openAs, serviceAddress } from './app'
import { move, top } from './board'

/** Somebody else takes the phone. */
async function signIn(page: Page, uid: number, path: string): Promise<void> {
  const userinfo = await askDev(await serviceAddress(), 'login', { uid })
  await page.evaluate((user) => localStorage.setItem('userinfo', JSON.stringify(user)), userinfo)
  // The changed query makes this a full load, so the app starts anew with the person just stored;
  // a new hash alone would leave it running.
  await page.goto(`${await serviceAddress()}/?as=${uid}#${path}`)
}

const press = (page: Page, name: string | RegExp) => page.locator(top).getByRole('button', { name }).first().tap()

it('leads through the series of the endgame challenge, with what was passed without a network', async () => {
  // A series has 200 levels, so 203 means the whole first one and 3 of the second: the page shows
  // 3/200, level 4 comes next, and the third series stays closed.
  const passed = { passed: 203, uid: '1002', ts: 1 }
  const { page, context, errors, close } = await openAs(1002, '/pages/practice/endgame', { stored: { __velk_endgameProgress__: passed } })
  await page.getByText('3/200 关').waitFor()
  await press(page, /03\. 成汤立商/)
  await page.getByText('请先通关「大禹建夏」').waitFor()
  await press(page, /02\. 大禹建夏.*继续/)
  await page.getByRole('button', { name: '第 4 关', exact: true }).waitFor()
  await press(page, '第 6 关')
  await page.getByText('请先通过第 5 关').waitFor()
  expect(errors).toEqual([])

  await context.setOffline(true)
  await page.goBack()
  await page.getByText('进度离线缓存，联网后自动同步').waitFor()
  await close()
})

it('lists the classic endings and tells the service of a win that it missed', async () => {
  // This win is already counted in the progress below but not yet reported. After the reload it
  // must still be 1 win, without the notice of progress kept offline.
  const pending = [{ id: 'lost-answer', item: 'p-vs-k', moves: 4, fen_index: 1 }]
  const record = { progress: { 'p-vs-k': { wins: 1, best: 4, updatetime: 1 } }, pending, uid: '1002', ts: 1 }
  const { page, errors, close } = await openAs(1002, '/pages/practice/ending-catalog', { stored: { __velk_endingCatalogProgress__: record } })
  await page.getByText('已胜 1 次 最少 4 回合').waitFor()
  await press(page, '什么是残局库？')
  await press(page, '知道了')
  await page.reload()
  await page.getByText('已胜 1 次 最少 4 回合').waitFor()
  expect(await page.getByText('进度离线缓存，联网后自动同步').count()).toBe(0)
  expect(errors).toEqual([])
  await close()
})

/**
 * Index 0 holds level 1. The path is relative, so the tests must be started from the project's
 * root.
 */
const levels = readFileSync('src/pages/practice/endgame-tables/series-01.txt', 'utf8').split('\n').map((line) => parsePosition(line.split(' ')[0]))

const gives = (position: Position, red: string) => {
  const after = positionAfter(position, red)
  return { after, check: isSideInCheck(after.board, 'black'), replies: legalMoves(after) }
}

/** The moves that mate, where black never has a choice; null where he has one. */
function forcedMate(position: Position, length: number): string[] | null {
  // Searches depth first, with length counting red's moves. A line goes on only where red gives
  // check and black has a single reply. With length 2 that reply is made, and the inner call then
  // accepts nothing but an immediate mate. The first line that fits is returned.
  for (const red of legalMoves(position)) {
    const { after, check, replies } = gives(position, red)
    if (check && replies.length === 0) return [red]
    const rest = check && length > 1 && replies.length === 1 && forcedMate(positionAfter(after, replies[0]!), length - 1)
    if (rest) return [red, ...rest]
  }
  return null
}

async function play(page: Page, iccs: string): Promise<void> {
  const { from, to } = parseIccsMove(iccs)!
  await move(page, [from.x, from.y], [to.x, to.y])
}

it('ends a try with the first quiet move, takes it back, and goes on to the next level when it is solved', async () => {
  // The first level that takes two moves: no mate in one, but a forced one in two.
  const index = levels.findIndex((level) => !forcedMate(level, 1) && forcedMate(level, 2))
  const level = levels[index]!
  const quiet = legalMoves(level).find((red) => !gives(level, red).check)!
  // As many levels are passed as lie before this one, so level index + 1 is the next that is open.
  const passed = { passed: index, uid: '1002', ts: 1 }
  const { page, errors, close } = await openAs(1002, `/pages/practice/endgame-play?series=1&level=${index + 1}`, { stored: { __velk_endgameProgress__: passed } })
  await page.getByText('2步连将杀 · 剩 2 着').waitFor()
  await play(page, quiet)
  await page.getByText('共1回合，第1着未将军').waitFor()
  await press(page, '关闭')
  await page.getByText('2步', { exact: true }).waitFor()
  expect(await page.getByText('轮到您走').count()).toBe(0)
  await press(page, '悔棋')
  for (const [played, red] of forcedMate(level, 2)!.entries()) {
    await page.getByText(`剩 ${2 - played} 着`).waitFor()
    // Black's reply has to be on the board before red's next move is played.
    await page.getByText('轮到您走').waitFor()
    await play(page, red)
  }
  // Whoever looks at the mate can still go on.
  await press(page, '关闭')
  await press(page, '下一关')
  // index counts from 0, so the solved level was index + 1 and the next is index + 2.
  const next = page.getByText(`三皇五帝·第 ${index + 2} 关`)
  await next.waitFor()
  await page.reload()
  await next.waitFor()
  expect(errors).toEqual([])
  await close()
})

it('counts the levels that were passed without a network for whoever passed them', async () => {
  const { page, context, close } = await openAs(1003, '/pages/practice/endgame-play?series=1&level=1')
  await page.getByText('轮到您走').waitFor()
  // What the next levels need has to be loaded before the network goes.
  await page.waitForLoadState('networkidle')
  await context.setOffline(true)
  for (const [index, level] of levels.slice(0, 3).entries()) {
    await page.getByText(`·第 ${index + 1} 关`).waitFor()
    await page.locator(top).getByText('轮到您走').waitFor()
    // These levels must be mates in one; for a longer one forcedMate gives null and the test stops
    // here.
    await play(page, forcedMate(level, 1)![0]!)
    await press(page, '下一关')
  }
  await page.getByText('·第 4 关').waitFor()
  await context.setOffline(false)
  // Somebody else comes first and must not inherit the three passes; then 1003 returns and finds
  // them.
  for (const [uid, passed] of [[1004, '0/200 关'], [1003, '3/200 关']] as const) {
    await signIn(page, uid, '/pages/practice/endgame-levels?series=1')
    await page.getByText(passed).waitFor()
  }
  const address = await serviceAddress()
  await expect.poll(() => askDev<object[]>(address, 'log', { op: 'chess/endgame_pass', uid: 1003 })).toHaveLength(3)
  await close()
})

it('counts each win in a classic ending once, also when the service answers late', async () => {
  const { page, errors, close } = await openAs(1004, '/pages/practice/ending-catalog')
  // The answer is late but no error, so a win has to be counted before it arrives and not once
  // more afterwards.
  await askDev(await serviceAddress(), 'fail', { op: 'chess/ending_catalog_pass', delay: 5000 })
  await press(page, /单兵擒王/)
  // After the first win the same ending is played again, after the second the next one opens,
  // which makes the 2 wins checked below.
  for (const attempt of ['再练一次', '下一个']) {
    for (let round = 1; round <= 3; round++) {
      await page.getByText(`第 ${round} 回合`).waitFor()
      await press(page, '提示')
      await press(page, /^出招/)
    }
    await page.getByText('困毙取胜，用了 3 回合').waitFor()
    await page.getByText('库最优 3 步杀 用了 3 次提示').waitFor()
    await press(page, attempt)
  }
  await page.getByText('双兵胜单士 · 必胜').waitFor()
  await page.goBack()
  await page.getByText('已胜 2 次 最少 3 回合').waitFor()
  await page.reload()
  await page.getByText('已胜 2 次 最少 3 回合').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('plays the positions of a course one after the other, and keeps each game', async () => {
  const { page, errors, close } = await openAs(1003, '/pages/lesson/detail?id=21')
  await page.getByText('试听', { exact: true }).tap()
  await press(page, /一步杀.*练一练/)
  await page.getByText('轮到您走').waitFor()
  await move(page, [1, 9], [1, 0])
  await page.getByText('练一练，共1回合，绝杀').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '下一局' }).tap()

  // Black is at the bottom now.
  await page.locator(top).getByText('黑先，两步杀').first().waitFor()
  // On the turned board, [7, 1] to [5, 2] is column 1, row 8 to column 3, row 7 of the position.
  await move(page, [7, 1], [5, 2])
  await page.getByText('2步').waitFor()
  await press(page, '菜单')
  await page.getByText('保存棋谱').tap()
  await page.getByText('棋谱已保存').waitFor()
  await page.goBack()
  await press(page, '退出')
  await page.getByText('重炮：两炮叠在一起').waitFor()
  await page.evaluate(() => void (location.hash = '/pages/manual/my-publish'))
  // A second entry means that the finished first game was kept without the menu, beside the one
  // saved from it.
  await page.locator(top).getByText('练习存档').nth(1).waitFor()
  expect(errors).toEqual([])
  await close()
})

/*
 * Drives the analysis board as a player does: moves, branches, imports, notes, saved records,
 * collected positions and recovery after a login elsewhere. openAnalysis signs a seeded person in,
 * opens the page from the play tab and waits for the first row of analysis, then hands back the
 * app with helpers for buttons and the menu. Points are [x, y], counted from 0 at the top left of
 * the board. Whether 上一步 and 下一步 are disabled tells where in the line of moves the page stands.
 */
import { expect, it } from 'vitest'
import { openAs } from './app'
import { move, top } from './board'

const rows = `${top} .rows li`

/** The analysis page, opened from the play tab, for somebody who knows its settings. */
async function openAnalysis(uid: number) {
  const app = await openAs(uid, '/pages/tabs/play', { stored: { analyseSettingsAutoShown: 1 } })
  const { page } = app
  const press = (name: string) => page.locator(top).getByRole('button', { name, exact: true }).click()
  const pick = async (name: string) => {
    await press('菜单')
    await page.getByRole('menuitem', { name }).click()
  }
  await page.locator(top).getByRole('button', { name: 'AI分析' }).click()
  await page.locator(rows).first().waitFor()
  return { ...app, press, pick }
}

it('analyses what is played, asks for the way at a fork, and lets the computer take a side', async () => {
  const { page, press, errors, close } = await openAnalysis(1002)
  // This is 炮二平五: red counts files from his right, so x 7 is file 二 and x 4 is file 五.
  await move(page, [7, 7], [4, 7])
  await press('上一步')
  // A second opening move makes the fork; without it 下一步 would have one way to go and nothing to
  // ask.
  await move(page, [1, 9], [2, 7])
  await press('上一步')
  expect(await page.locator(top).getByRole('button', { name: '上一步' }).isDisabled()).toBe(true)
  await press('下一步')
  await page.getByRole('button', { name: '1 炮二平五' }).click()
  // The chosen branch holds one move, so nothing follows it.
  expect(await page.locator(top).getByRole('button', { name: '下一步' }).isDisabled()).toBe(true)

  // The steps go through a line that is on the board, and leave the own moves where they are.
  await page.locator(rows).getByRole('button', { name: /^推演/ }).first().click()
  await press('下一步')
  await press('上一步')
  // One step forward and one back end at the start of the tried line, though the own game stands
  // one move in.
  expect(await page.locator(top).getByRole('button', { name: '上一步' }).isDisabled()).toBe(true)
  await press('关闭')
  // After closing, the own 炮二平五 is still played and can be taken back.
  expect(await page.locator(top).getByRole('button', { name: '上一步' }).isDisabled()).toBe(false)

  // Red has moved, so the computer is to reply at once, which gives the move back to red.
  await press('电脑执黑')
  // Red is to move again: its moves are named with other numerals than black's.
  await page.locator(rows).filter({ hasText: /^[\d-]+[^\s０-９]{4} / }).first().waitFor()
  await press('电脑执黑')
  await page.goBack()
  await page.getByText('分析记录不会保存，确定退出吗？').waitFor()
  await press('确定')
  await page.locator(top).getByRole('button', { name: 'AI分析' }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('takes a game from a file, keeps a note on it, and begins anew from a position that is set up', async () => {
  const { page, press, pick, errors, close } = await openAnalysis(1003)
  // There is no Black tag, so the message after the import names that side 黑方.
  const game = (red: string) => `[Game "Chinese Chess"]\n[Red "${red}"]\n[Result "1-0"]\n1. 炮二平五 马8进7\n1-0\n\n`
  await pick('导入棋谱')
  await page.getByRole('tab', { name: '本地文件' }).click()
  // Listening begins before the press, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await press('选择棋谱文件')
  await (await chooser).setFiles({ name: '联赛.pgn', mimeType: '', buffer: Buffer.from(['楚河', '汉界'].map(game).join('')) })
  await page.getByText('联赛（2 局）').waitFor()
  await page.getByRole('button', { name: /汉界/ }).click()
  await page.getByText('已导入「汉界 对 黑方」').waitFor()
  await press('下一步')
  await pick('注释')
  await page.getByRole('textbox', { name: '注释' }).fill('当头炮')
  await press('保存')
  await press('注释：当头炮')
  await press('关闭')
  await press('上一步')
  // The note belongs to the position after the first move, so one step back it must be gone.
  expect(await page.getByText('注释：当头炮').count()).toBe(0)

  await pick('输入FEN')
  // Red mates in one: the rook goes from [0, 9] to [0, 0] and checks along row 0, while the rook
  // on [8, 1] bars row 1 to the king on [3, 0].
  await page.getByPlaceholder('请输入FEN').fill('3k5/8R/9/9/9/9/9/9/9/R3K4 w')
  await press('确定')
  await page.getByRole('dialog', { name: '编辑局面' }).getByRole('button', { name: '确定' }).click()
  await press('完成')
  await page.getByRole('status').getByText('1步杀').waitFor()
  await press('立即出招')
  await page.getByText('绝杀').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('keeps a game and all that is added to it as one record', async () => {
  const { page, press, pick, errors, close } = await openAnalysis(1004)
  await move(page, [7, 7], [4, 7])
  await pick('保存棋谱')
  await page.getByRole('textbox', { name: '标题' }).fill('中炮研究')
  await press('确定')
  await page.getByText('已保存').waitFor()
  await move(page, [7, 0], [6, 2])
  await pick('保存棋谱')
  await page.getByText('已更新').waitFor()

  // Leaves the page one move in with another move ahead. The reload must keep both the place and
  // that move, or the steps after it fail.
  await press('上一步')
  await page.reload()
  await press('下一步')
  // Red's knight can move only if 下一步 has brought black's reply back; it becomes the third move.
  await move(page, [7, 9], [6, 7])
  await pick('保存棋谱')
  await page.getByText('已更新').waitFor()

  await pick('导入棋谱')
  await page.getByRole('tab', { name: '我创建的' }).click()
  const records = page.getByRole('button', { name: /中炮研究/ })
  await records.waitFor()
  // Three saves, one of them after a reload, still make one record.
  expect(await records.count()).toBe(1)
  await records.click()
  await press('确定')
  await page.getByText('已导入「中炮研究」').waitFor()
  // The cannon, black's knight and red's knight: after these three, 下一步 has nowhere to go.
  for (let ply = 0; ply < 3; ply++) await press('下一步')
  expect(await page.locator(top).getByRole('button', { name: '下一步' }).isDisabled()).toBe(true)
  expect(errors).toEqual([])
  await close()
})

it('collects a position in a new folder, and begins with it later', async () => {
  const { page, press, pick, errors, close } = await openAnalysis(1005)
  await move(page, [7, 7], [4, 7])
  await pick('收藏局面')
  await press('新建目录')
  await page.getByRole('textbox', { name: '目录名' }).fill('中炮')
  await press('创建')
  // The number counts what the folder holds: 0 here, and 1 in the tab below.
  await page.getByRole('button', { name: '中炮 0' }).click()
  await page.getByText('收藏成功').waitFor()
  await press('上一步')

  await pick('导入局面')
  await page.getByRole('tab', { name: '中炮 1' }).waitFor()
  await page.getByRole('button', { name: '黑先' }).click()
  await press('确定')
  await press('完成')
  // Full-width digits belong to black's moves, so such a row shows that black is to move.
  await page.locator(rows).filter({ hasText: /[０-９]/ }).first().waitFor()
  expect(await page.locator(top).getByRole('button', { name: '上一步' }).isDisabled()).toBe(true)
  expect(errors).toEqual([])
  await close()
})

it('gives an analysis back that a login elsewhere has closed', async () => {
  const first = await openAnalysis(1006)
  await move(first.page, [7, 7], [4, 7])
  // Both are awaited together, because the message can come and go on the first phone while the
  // second is still opening.
  const [other] = await Promise.all([openAs(1006, '/pages/tabs/play'), first.page.getByText('账号在其他地方登录').waitFor()])
  await first.page.locator('[data-page="pages/login/index"]').waitFor()
  await other.close()
  // A new tab of the first profile reads what that profile has stored; a fresh profile would have
  // nothing to give back.
  const again = await openAs(1006, '/pages/tabs/play', { context: first.context })
  await again.page.locator(top).getByRole('button', { name: 'AI分析' }).click()
  await again.page.getByText('已恢复上次未保存的分析').waitFor()
  expect(await again.page.locator(top).getByRole('button', { name: '上一步' }).isDisabled()).toBe(false)
  expect([first.errors, again.errors]).toEqual([[], []])
  // Closes the whole profile, and the second tab with it.
  await first.close()
})

/*
 * Follows chess records from the board to the service and back. Some records are put there
 * directly through `ask`, others are made by hand on the board, and `madeBy` reads the service's
 * list at the end to see what was really kept. Since a person can be entered once at a time, each
 * app is closed before `ask` or `madeBy` is used for the same user.
 */
import { expect, it } from 'vitest'
import { startFen } from '@/rules/position'
import { Client } from '../service/testing/client'
import type { RecordRow, SavedRecord } from '../src/core/protocol/records'
import { askDev, openAs, serviceAddress } from './app'
import { move, top } from './board'

async function enter(uid: number, path: string) {
  const app = await openAs(uid, path)
  const { page } = app
  // Looks inside `top` only, while the items of the menu are searched for in the whole page.
  const press = (name: string) => page.locator(top).getByRole('button', { name, exact: true }).click()
  const pick = async (name: string) => {
    await press('菜单')
    await page.getByRole('menuitem', { name }).click()
  }
  return { ...app, press, pick, step: (text: string) => page.locator(top).getByRole('heading').filter({ hasText: text }).waitFor() }
}

/** 炮二平五, then 马８进７ 马二进三 or 马２进３. */
const tree = { moves: ' 7747 1 0 0 7062 2 1 1 7967 3 2 2 1022 4 1 1', fen: startFen, newnotes: '[{"id":1,"note":"当头炮"}]' }

/** Somebody can be entered once: not while his app is open. */
async function ask<T>(uid: number, route: string, body: object): Promise<T> {
  const client = new Client(await serviceAddress())
  await client.enterAs(uid)
  const { data } = await client.request<T>(route, body)
  client.close()
  return data
}

async function madeBy(uid: number): Promise<string[]> {
  const rows = await ask<RecordRow[]>(uid, 'ws.wsHandler.getSelfChesses', { page: 1, op: 'publish' })
  // Gives for example '中炮布局 3'. `movesLength` isn't the count of steps in the heading: a record
  // that reads (0/5) is listed with 3.
  return rows.map(({ title, movesLength }) => `${title} ${movesLength}`)
}

it('keeps what is added to a record, in it when it is one’s own and else in a copy', async () => {
  const { chessid: id } = await ask<SavedRecord>(1002, 'ws.wsHandler.saveChess', { ...tree, chessid: '', source: 'create' })
  await ask(1002, 'ws.wsHandler.editChess', { chessid: id, title: '中炮布局', redname: '甲', blackname: '', result: '1' })
  const own = await enter(1002, `/pages/manual/detail?chessid=${id}`)
  await own.step('中炮布局(0/3)')
  const board = own.page.locator(top).locator('canvas').first()
  const place = await board.boundingBox()
  await own.press('下一步')
  await own.page.getByText('注释：当头炮').waitFor()
  // The note that has just appeared must not push the board about.
  expect(await board.boundingBox()).toEqual(place)
  await own.press('棋谱导航')
  await own.page.getByRole('button', { name: '终局' }).click()
  await own.page.keyboard.press('Escape')
  await own.step('(3/3)')
  const seal = own.page.locator(top).getByText('胜', { exact: true })
  await seal.waitFor()

  // What is played while a save is under way is still to be saved.
  await askDev(await serviceAddress(), 'fail', { op: 'ws.wsHandler.saveChess', delay: 1500 })
  await move(own.page, [8, 0], [7, 0])
  await seal.waitFor({ state: 'detached' })
  await own.pick('保存棋谱')
  await move(own.page, [8, 9], [7, 9])
  await own.page.getByText('已保存提交时内容，期间有新修改，请再次保存').waitFor()
  // The first save took four moves, the fifth came during it. This second save is what makes the
  // heading read (0/5) after the reload.
  await own.pick('保存棋谱')
  await own.page.getByText('已更新').waitFor()
  await own.page.reload()
  await own.step('中炮布局(0/5)')
  await own.close()

  await ask(1002, 'game.gameHandler.getShare', { type: 'chess', chessid: id, platform: 'APP' })
  const { page, press, step, close, errors } = await enter(1004, '/pages/tabs/play')
  // Changing the hash moves on within the running app, so that `goBack` has a page to return to
  // and leaving the changed record raises the question about saving.
  await page.evaluate((chessid) => void (location.hash = `#/pages/manual/detail?chessid=${chessid}`), id)
  await step('中炮布局(0/5)')
  await move(page, [0, 6], [0, 5])
  await page.goBack()
  await press('保存')
  await page.getByText('保存当前棋谱至「我的创建」').waitFor()
  await press('保存')
  expect(await page.getByLabel('红方棋手名字').inputValue()).toBe('甲')
  await page.getByLabel('标题').fill('边兵变例')
  await press('确定')
  await page.locator('[data-page^="pages/tabs/"]').waitFor()
  await close()
  // The copy has its new title, and the owner's record still has the old one.
  expect([await madeBy(1004), (await madeBy(1002))[0], errors]).toEqual([['边兵变例 3'], '中炮布局 3', []])
})

it('makes a record of each position that the user begins from', async () => {
  const { page, press, pick, close, errors } = await enter(1005, '/pages/manual/create')
  await move(page, [7, 7], [4, 7])
  await pick('编辑标签')
  await page.getByLabel('标题').fill('当头炮')
  await press('确定')
  await pick('保存')
  await page.getByText('已保存').waitFor()

  await press('上一步')
  // Played from the beginning again, this becomes a second choice beside the cannon move.
  await move(page, [1, 9], [2, 7])
  await press('上一步')
  await press('设置局面')
  await page.getByRole('button', { name: '编辑局面' }).click()
  await page.getByText('将会失去当前的招法，确定吗？').waitFor()
  await press('确定')
  await page.goBack()
  await press('下一步')
  // The variation is still there: agreeing to lose the moves and then going back from the editor
  // without an edit has lost nothing.
  await page.getByRole('button', { name: '2 马八进七' }).click()
  await press('删除招法')

  await press('设置局面')
  await page.getByRole('button', { name: '输入FEN' }).click()
  await press('确定')
  // Black is to move, with his king at [4, 0], so the next move is his.
  await page.getByPlaceholder('请输入FEN').fill('4k4/9/9/9/9/9/9/9/9/R2K5 b')
  await press('确定')
  await move(page, [4, 0], [5, 0])
  await pick('保存')
  await press('确定')
  await page.getByText('已保存').waitFor()
  await close()
  // The later record comes first. It was given no title, and the earlier one still has its single
  // move, so the new position didn't overwrite it.
  expect([await madeBy(1005), errors]).toEqual([['林老师创建的动态棋谱 1', '当头炮 1'], []])
})

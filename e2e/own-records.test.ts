/*
 * Drives the record pages in a browser as two users, 1004 and 1008. One records a move on the
 * board, saves it under a title, finds it in the list and sends it to a friend; the other
 * searches, renames, deletes and exports. The steps of a test build on one another, as a later one
 * works with the rows or the dialog left by an earlier one. enter opens the app and adds press,
 * which taps a button by its name.
 */
import { expect, it } from 'vitest'
import { readRecordFile } from '@/records/read-record-file'
import { askDev, openAs, serviceAddress } from './app'
import { move } from './board'

/**
 * Of several buttons that match, press taps the last in the document, so a dialog placed after the
 * page wins over a button of the same name in the page itself.
 */
async function enter(uid: number, path: string) {
  const app = await openAs(uid, path)
  return { ...app, press: (name: string | RegExp) => app.page.getByRole('button', { name }).last().tap() }
}

it('lists a record as soon as it is made, and sends it to a friend', async () => {
  const { page, errors, press, close } = await enter(1004, '/pages/manual/my-publish')
  await press('创建棋谱')
  await move(page, [7, 7], [4, 7])
  await press('菜单')
  await page.getByRole('menuitem', { name: '保存' }).tap()
  await page.getByLabel('标题').fill('当头炮')
  await press('确定')
  await page.getByText('已保存').waitFor()
  await page.goBack()
  await page.getByRole('button', { name: /1回合.*当头炮/ }).waitFor()

  await page.goto(`${await serviceAddress()}/?chat#/pages/messages/chat?friendid=1005&type=user`)
  await press('更多')
  await press('棋谱')
  await press(/当头炮/)
  await press('发送')
  await page.getByText('1回合，AI吻合度：暂无').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('finds, renames and removes one of the user’s records, and copies as many as he may today', async () => {
  await askDev(await serviceAddress(), 'give', { uid: 1008, aiMembership: 30 })
  const { page, context, errors, press, close } = await enter(1008, '/pages/manual/chess-record')
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await press('我创建的')

  const rows = page.locator('[data-page="pages/manual/my-publish"]').getByRole('button', { name: /回合/ })
  // The last row is scrolled to again at every poll, so rows added meanwhile are followed until
  // the one that begins with 【30】 is last.
  await expect.poll(async () => {
    await rows.last().scrollIntoViewIfNeeded()
    return rows.last().textContent()
  }).toMatch(/^【30】/)
  const search = page.getByRole('searchbox', { name: '搜索棋谱名' })
  await search.fill('飞相')
  await search.press('Enter')
  await expect.poll(() => rows.count()).toBe(2)
  await search.fill('')
  await expect.poll(() => rows.count()).toBeGreaterThan(2)
  await search.fill('飞相')
  await search.press('Enter')
  await expect.poll(() => rows.count()).toBe(2)
  await press('编辑')
  await page.getByRole('button', { name: '编辑棋谱信息' }).first().tap()
  await page.getByLabel('标题').fill(' ')
  await press('确定')
  await page.getByText('请输入标题').waitFor()
  await page.getByLabel('标题').fill('飞相局')
  await press('确定')
  await rows.filter({ hasText: '飞相局' }).waitFor()
  // The search left two rows and the first is the renamed one, so index 1 deletes the other.
  await page.getByRole('button', { name: '删除', exact: true }).nth(1).tap()
  await press('确定')
  await expect.poll(() => rows.allTextContents()).toEqual([expect.stringContaining('飞相局')])
  await press('清除')
  await rows.filter({ hasText: '起马' }).first().waitFor()

  await page.evaluate(() => {
    const now = new Date()
    const d = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, '0')).join('-')
    // With 1995 exported today, 2000 - 1995 = 5 of the 8 chosen rows may still go, and afterwards
    // none. The date must be today's local one, padded to two digits.
    localStorage.setItem('record:exportBatchDay:1008', `@json:${JSON.stringify({ d, n: 1995 })}`)
  })
  await press('编辑')
  for (let row = 0; row < 8; row++) await rows.nth(row).tap()
  await press('导出')
  await press('导出选中的 8 盘')
  await page.getByText('共 8 盘，今天还可导出 5 盘。先导出列表里的前 5 盘？').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '导出', exact: true }).tap()
  await press('复制文本')
  await page.getByText('已复制 5 盘棋谱文本').waitFor()
  const text = await page.evaluate(() => navigator.clipboard.readText())
  const file = readRecordFile(new TextEncoder().encode(text), 'a.pgn', { gbk: () => '' })
  // Text read as another kind than a library yields false here, which fails the comparison too.
  expect(file.kind === 'library' && file.entries.map(({ title }) => title.slice(0, 2))).toEqual(['起马', '飞相', '仙人', '顺炮', '中炮'])
  await press('导出')
  await press('导出全部棋谱')
  await page.getByText('今天已导出 2000 盘，明天再来吧').waitFor()
  expect(errors).toEqual([])
  await close()
})

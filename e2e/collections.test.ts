/*
 * Drives the folders of collected positions through the real page, with one app signed in as 1001
 * for both tests. The tests share that page and run in order: the first ends on the folder list
 * with the new folder in it, and the second goes on from there into another folder. What the page
 * shows is compared with the requests that the service has logged.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { askDev, openAs, serviceAddress, type OpenApp } from './app'

let app: OpenApp
const dev = async <T>(helper: string, fields: object) => askDev<T>(await serviceAddress(), helper, fields)

beforeAll(async () => {
  app = await openAs(1001, '/pages/manual/collect')
})

// The question mark matters when opening the app has failed: the hook still runs, and would
// otherwise hide the first error behind its own.
afterAll(() => app?.close())

it('sends the final order of folders once, however often one is moved', async () => {
  const { page } = app
  await page.getByRole('tab', { name: '局面' }).tap()
  await page.getByRole('button', { name: '目录设置' }).tap()
  await page.getByRole('button', { name: '新建目录' }).tap()
  await page.getByLabel('目录名').fill('中局')
  await page.getByRole('button', { name: '创建' }).tap()
  await page.getByRole('button', { name: '上移中局' }).waitFor()
  // So quickly that they count as one.
  await page.evaluate(async () => {
    // The new folder has id 3 and starts last: 1,2,3 becomes 1,3,2, then 3,1,2, then 1,3,2 again.
    // Only that last order may reach the service.
    for (const name of ['上移中局', '上移中局', '下移中局']) {
      document.querySelector<HTMLElement>(`[aria-label="${name}"]`)?.click()
      // A frame between clicks lets the list be drawn anew, and the button is looked up afresh for
      // the next one.
      await new Promise(requestAnimationFrame)
    }
  })
  const sorts = async () => (await dev<{ body: { type: string; ids: number[] } }[]>('log', { op: 'ws.wsHandler.dealCat' })).filter(({ body }) => body.type === 'sort')
  await expect.poll(async () => (await sorts()).map(({ body }) => body.ids)).toEqual([[1, 3, 2]])
  await page.getByRole('button', { name: '完成' }).tap()
  await expect.poll(() => page.getByRole('button', { name: /^(常用布局|中局|残局要点)/ }).allTextContents()).toEqual(['常用布局1', '中局0', '残局要点13'])
})

it('shows every position of a folder once when some have left it, and what is noted of them', async () => {
  const { page, errors } = app
  await page.getByRole('button', { name: '残局要点' }).tap()
  const positions = page.locator('[data-page="pages/manual/collect-fen-cate"]').getByRole('button', { name: /先/ })
  await expect.poll(() => positions.count()).toBeGreaterThanOrEqual(8)
  await page.getByRole('button', { name: '编辑' }).tap()
  for (let left = 0; left < 2; left++) {
    await page.getByRole('button', { name: '删除', exact: true }).first().tap()
    await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '确定' }).tap()
    await page.getByRole('dialog', { name: '提示' }).waitFor({ state: 'hidden' })
  }
  // The folder held 13 and two were deleted, so 11 must remain. Scrolling to the last one makes
  // the list fetch further, hence a scroll in each try.
  await expect.poll(async () => {
    await positions.last().scrollIntoViewIfNeeded()
    return positions.count()
  }).toBe(11)

  await page.getByRole('button', { name: '编辑' }).last().tap()
  await page.getByLabel('备注名').fill('开局第一步')
  await page.getByRole('button', { name: '常错', exact: true }).tap()
  await dev('fail', { op: 'ws.wsHandler.updateCollect', errno: 40000, message: '备注未通过审核' })
  await page.getByRole('button', { name: '保存' }).tap()
  await page.getByText('备注未通过审核').waitFor()
  await expect.poll(() => positions.filter({ hasText: '常错' }).count()).toBe(2)

  await page.goBack()
  // The first step back ends the editing, and the second may come only when that has happened.
  await page.getByText('全选').waitFor({ state: 'hidden' })
  await page.goBack()
  await page.getByRole('button', { name: /^残局要点 ?11/ }).waitFor()
  expect(errors).toEqual([])
})

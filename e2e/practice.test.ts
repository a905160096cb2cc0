import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { askDev, openApp, serviceAddress } from './app'

async function openAs(uid: number, path: string, stored: Record<string, object> = {}) {
  const app = await openApp()
  const userinfo = await askDev<object>(await serviceAddress(), 'login', { uid })
  await app.page.evaluate((entries) => {
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, JSON.stringify(value))
  }, { userinfo, ...stored })
  await app.page.goto(`${await serviceAddress()}/?as=${uid}#${path}`)
  return app
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().tap()

it('leads through the series of the endgame challenge, with what was passed without a network', async () => {
  const passed = { passed: 203, uid: '1002', ts: 1 }
  const { page, context, errors, close } = await openAs(1002, '/pages/practice/endgame', { __velk_endgameProgress__: passed })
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
  const pending = [{ id: 'lost-answer', item: 'p-vs-k', moves: 4, fen_index: 1 }]
  const record = { progress: { 'p-vs-k': { wins: 1, best: 4, updatetime: 1 } }, pending, uid: '1002', ts: 1 }
  const { page, errors, close } = await openAs(1002, '/pages/practice/ending-catalog', { __velk_endingCatalogProgress__: record })
  await page.getByText('已胜 1 次 · 最少 4 回合').waitFor()
  await press(page, '什么是残局库？')
  await press(page, '知道了')
  await page.reload()
  await page.getByText('已胜 1 次 · 最少 4 回合').waitFor()
  expect(await page.getByText('进度离线缓存，联网后自动同步').count()).toBe(0)
  expect(errors).toEqual([])
  await close()
})

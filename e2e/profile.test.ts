/*
 * Drives two pages about the user's own account in a real browser: the profile editor and the
 * cancellation of an account. Each test gets its own person from `openAs`, which logs in at the
 * service, puts the answer into the browser's storage and then loads the page. The tests look at
 * what the screen says, and end by checking that the page collected no errors.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { askDev, openApp, serviceAddress } from './app'

/**
 * `tap` throws unless the browser context has touch switched on.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).tap()

async function openAs(uid: number, path: string) {
  const app = await openApp()
  const login = await askDev<object>(await serviceAddress(), 'login', { uid })
  await app.page.evaluate((record) => localStorage.setItem('userinfo', JSON.stringify(record)), login)
  // A change of the hash alone doesn't load a page again. The `as` query makes this a full load,
  // so the app starts with the login stored above.
  await app.page.goto(`${await serviceAddress()}/?as=${uid}#${path}`)
  return app
}

it('says why a change is refused, keeps what was typed, and shows what the service has', async () => {
  const { page, context, errors, close } = await openAs(1005, '/pages/mine/profile-edit')
  const name = page.getByLabel('昵称', { exact: true })
  await press(page, /^昵称 ?(?!—)./)
  await name.fill('傻 逼')
  await press(page, '确定')
  await page.getByText('内容含有不文明或违规的词语').waitFor()
  await name.fill('河界新人')
  await context.setOffline(true)
  await page.getByText('当前无网络').waitFor()
  await press(page, '确定')
  await page.getByText(/网络未连接|请求超时/).waitFor()
  expect(await name.inputValue()).toBe('河界新人')
  // Drops what was collected while offline, in the same array that the last check reads.
  errors.length = 0
  await context.setOffline(false)
  await page.getByText('当前无网络').waitFor({ state: 'detached' })
  await press(page, '确定')
  await page.getByText('已保存').waitFor()

  await press(page, /^地区/)
  await page.getByRole('listbox', { name: '省份' }).getByText('天津市').tap()
  await page.getByRole('listbox', { name: '城市' }).getByText('天津市').waitFor()
  await press(page, '确定')
  await press(page, /^地区 ?天津市 天津市/)
  await page.goBack()

  // Listening has to begin before the tap, or the event could pass unseen.
  const chooser = page.waitForEvent('filechooser')
  await press(page, '头像')
  // Named and typed as a PNG, but its bytes are plain text, so reading it must fail.
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.from('no picture') })
  await page.getByText('读取图片失败').waitFor()
  const again = page.waitForEvent('filechooser')
  await press(page, '头像')
  await (await again).setFiles('public/static/brand/logo.png')
  await page.getByText('已更新').waitFor()
  await page.reload()
  await press(page, /^昵称 ?河界新人/)
  await page.locator('img[src*="/media/up/"]').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('tells what leaving for good costs, and lets people think better of it', async () => {
  const { page, errors, close } = await openAs(1003, '/pages/mine/account-cancel')
  await page.getByText('3.将放弃：1 项未到期 VIP 会员权益').waitFor()
  await press(page, /^申请注销/)
  await page.getByText('请先勾选确认放弃账号权益').waitFor()
  await page.getByRole('checkbox').tap()
  await press(page, /^申请注销/)
  await press(page, '确定注销')
  await page.getByText(/剩余 7 天冷静期/).waitFor()
  await press(page, '撤销注销')
  await press(page, '确定')
  await page.getByText('已撤销').waitFor()
  await page.getByRole('button', { name: /^申请注销/ }).waitFor()
  expect(errors).toEqual([])
  await close()
})

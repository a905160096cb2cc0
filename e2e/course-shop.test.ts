import { expect, it } from 'vitest'
import { askDev, openAs, serviceAddress } from './app'

const dev = async <T>(helper: string, fields: object) => askDev<T>(await serviceAddress(), helper, fields)

async function enter(uid: number, path: string) {
  const app = await openAs(uid, path)
  return { ...app, press: (name: string | RegExp) => app.page.getByRole('button', { name, exact: true }).last().tap() }
}

it('sells a course once, though its buyer taps twice and the answer gets lost, and opens it on the page below', async () => {
  await dev('give', { uid: 1005, balance: 20_000 })
  const { page, press, close } = await enter(1005, '/pages/lesson/detail?id=22')
  await press('购买 ¥199')
  await page.getByText('200.00币').waitFor()
  await press(/商品规格/)
  await page.getByRole('radio', { name: '不含离线缓存' }).tap()
  await page.locator('span', { hasText: '应付' }).getByText('¥99', { exact: true }).waitFor()
  await page.route(/op=credit2/, async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  await page.getByRole('button', { name: '确认支付' }).evaluate((button: HTMLElement) => {
    button.click()
    button.click()
  })
  await press('支付')
  await page.getByText('网络未连接，请检查网络后重试').waitFor()
  await press('确认支付')
  await press('支付')
  await page.getByText('购买成功').waitFor()
  await page.getByRole('tab', { name: '目录' }).waitFor()
  await page.goto(`${await serviceAddress()}/?balance#/pages/mine/balance`)
  await page.getByText('101.00', { exact: true }).waitFor()
  await page.goto(`${await serviceAddress()}/?again#/pages/lesson/detail?id=22`)
  await press('更多')
  await press('购买课程')
  await page.getByText('已付金额抵扣').waitFor()
  await close()
})

it('sells the rest of a series to whoever has a part of it, after he thought better of it', async () => {
  const { page, press, close } = await enter(1001, '/pages/lesson/series?id=1')
  await page.getByText('已购2门抵扣¥47.05').waitFor()
  await press('整套购买')
  await press('确认支付')
  const cashier = page.frameLocator('iframe')
  await cashier.getByText('¥80.95').waitFor()
  await page.goBack()
  await page.getByText('已取消支付').waitFor()
  await press('确认支付')
  await cashier.getByRole('button', { name: '确认支付' }).tap()
  await page.getByText('已购整套').waitFor()
  expect(await page.getByRole('button', { name: '整套购买' }).count()).toBe(0)
  await close()
})

it('gives a course to a friend, who finds it among his own', async () => {
  await dev('give', { uid: 1006, balance: 10_000 })
  const giver = await enter(1006, '/pages/lesson/detail?id=27')
  await giver.press('送棋友')
  await giver.page.getByPlaceholder('请输入棋友的 uid').fill('1007')
  await giver.page.getByText('uid: 1007').tap()
  await giver.page.getByText('棋友的信息').waitFor()
  await giver.press('确认支付')
  await giver.press('支付')
  await giver.page.getByText('赠送成功').waitFor()
  await giver.close()

  const friend = await enter(1007, '/pages/lesson/my-lesson')
  await friend.page.getByText(/赠送$/).waitFor()
  await friend.close()
})

/*
 * Walks through paying in a browser against a running service: memberships, balance, a cashier in
 * a frame and a store receipt. Much of it breaks the payment halfway, by a lost answer, a closed
 * cashier, a dead network or a failing service, and then expects the money to be counted once. dev
 * sets the service's state from outside, such as balances, failures or its clock, while routes
 * placed in the browser decide which answers the page gets to see. A route has to stand before the
 * tap that triggers its request.
 */
import { expect, it } from 'vitest'
import { writeReceipt } from '../service/orders/store-receipt'
import { askDev, openAs, serviceAddress, type OpenOptions } from './app'
import { storeKey } from './service'

const dev = async <T>(helper: string, fields: object) => askDev<T>(await serviceAddress(), helper, fields)

async function enter(uid: number, path: string, options?: OpenOptions) {
  const app = await openAs(uid, path, options)
  return { ...app, press: (name: string | RegExp) => app.page.getByRole('button', { name, exact: true }).last().tap() }
}

it('leads from what needs a membership to paying for it, and back to a page that knows of it', async () => {
  const { page, errors, press, close } = await enter(1004, '/pages/play/ai-setup')
  const slider = page.getByLabel('难度')
  await slider.fill('11')
  await press('去开通')
  await page.getByRole('radio', { name: /月卡/ }).tap()
  await press(/¥30 确认协议并开通/)
  await page.getByRole('button', { name: '确认支付' }).waitFor()
  // Leaves before anything is paid and lets the requests end, then orders again; the order left
  // behind must not stand in the way.
  await page.goBack()
  await page.waitForLoadState('networkidle')
  await press(/¥30 确认协议并开通/)
  await press('确认支付')
  const cashier = page.frameLocator('iframe')
  await cashier.getByRole('button', { name: '取消支付' }).tap()
  await page.getByText('已取消支付').waitFor()
  await press('确认支付')
  await cashier.getByText('¥30.00').waitFor()
  // Back closes the cashier's frame and keeps the payment page, whose button is then pressed
  // again.
  await page.goBack()
  await page.locator('iframe').waitFor({ state: 'detached' })
  await press('确认支付')
  await cashier.getByRole('button', { name: '确认支付' }).tap()
  await page.getByRole('heading', { name: '支付成功' }).waitFor()
  await press('完成')
  await page.getByText(/VIP：有效期至/).waitFor()
  await page.goBack()
  await slider.fill('11')
  await press('开始挑战')
  await page.getByRole('heading', { name: /^人机对战·/ }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it.each([
  [1005, '余额支付', ['确认支付', '支付'], '支付成功'],
  [1006, '微信支付', ['确认支付'], '订单已支付'],
])('pays once when the answer gets lost and %i tries again by %s', async (uid, way, buttons, outcome) => {
  await dev('give', { uid, balance: 10_000 })
  const { page, press, close } = await enter(uid, '/pages/mine/vip-pay?spec_id=101')
  await page.getByText('100.00币').waitFor()
  // fetch lets the service carry out the payment, and abort hides its answer from the page. With
  // times set to 1, the second attempt goes through untouched.
  await page.route(/op=credit2/, async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  await press('确认支付')
  await press('支付')
  await page.getByText('网络未连接，请检查网络后重试').waitFor()
  await page.getByRole('radio', { name: way }).tap()
  for (const button of buttons) await press(button)
  await page.getByText(outcome).waitFor()
  // The query differs from the address before, so the app loads anew and asks for the balance.
  // Given 10000, shown as 100.00, less one payment of 30 it is 70.00; paid twice it would not be.
  await page.goto(`${await serviceAddress()}/?balance#/pages/mine/balance`)
  await page.getByText('70.00').waitFor()
  await close()
})

it('knows that it was paid although the cashier was closed before it could say so', async () => {
  const { page, press, close } = await enter(1007, '/pages/mine/balance')
  await page.getByRole('textbox', { name: '自定义金额' }).pressSequentially('68.50')
  await page.getByText('得 68 币').waitFor()
  await press('确认支付')
  const pay = page.frameLocator('iframe').getByRole('button', { name: '确认支付' })
  await pay.waitFor()
  // Resolves once the service has answered. The route neither passes the answer on nor aborts, so
  // the cashier is still waiting when it gets closed.
  const paid = new Promise<void>((resolve) => {
    void page.route(/\/pay\/[\w-]{32}$/, async (route) => {
      await route.fetch()
      resolve()
    })
  })
  await pay.tap()
  await paid
  await press('关闭支付')
  await page.getByText('充值成功').waitFor()
  await page.getByText('68.00').waitFor()
  await close()
})

it('calls no payment cancelled that it cannot ask about, and shows the money when the network is back', async () => {
  const { page, context, press, close } = await enter(1008, '/pages/mine/balance')
  await page.getByRole('radio', { name: '30元' }).tap()
  await press('确认支付')
  const pay = page.frameLocator('iframe').getByRole('button', { name: '确认支付' })
  await pay.waitFor()
  await page.route(/\/pay\/[\w-]{32}$/, async (route) => {
    await route.fetch()
    // The payment has reached the service by now. Going offline before the abort means that the
    // page can't ask how it ended either.
    await context.setOffline(true)
    await route.abort()
  })
  await pay.tap()
  await page.frameLocator('iframe').getByText('网络未连接，请重试。').waitFor()
  await press('关闭支付')
  await page.getByText('支付结果确认中').waitFor()
  await press('知道了')
  // The company tells the service a second after the payment.
  await dev('clock', { ms: 1000 })
  await context.setOffline(false)
  await page.getByText('30.00').waitFor()
  await close()
})

it('credits what a store was paid for as soon as the service answers, also after a restart', async () => {
  const receipt = writeReceipt({ transactionId: 't1', productId: 'balance.6' }, storeKey)
  const { page, errors, press, close } = await enter(1002, '/pages/mine/balance', {
    // The script runs at every load before the app's own, so the store and its receipt are there
    // after the reload too.
    prepare: (context) => context.addInitScript((signed) => {
      Object.assign(window, { kitDevice: { platform: 'ios' }, kitStandIns: { Store: { buy: async () => ({ receipt: signed, transactionId: 't1' }) } } })
    }, receipt),
  })
  // Enough failures to outlast the app's retries until the reload, so the receipt has to survive
  // it to be credited afterwards.
  await dev('fail', { op: 'pay/iap', errno: 50000, times: 99 })
  await page.getByRole('radio', { name: 'Apple 支付' }).tap()
  await press('确认支付')
  await page.getByText('充值确认中').waitFor()
  await page.reload()
  await dev('fail', {})
  await page.getByText('充值已到账').waitFor()
  await page.getByText('6.00').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('reminds of a membership that ends soon when its user is back on a tab, not in his chat', async () => {
  // Holds back the request until answer is called, by which time the user is in the chat.
  let answer = () => {}
  const isAwaited = new Promise<void>((resolve) => void (answer = resolve))
  const { page, press, close } = await enter(1003, '/pages/tabs/mine', {
    prepare: (context) => context.route(/op=qvx_init/, async (route) => {
      await isAwaited
      await route.continue()
    }),
  })
  await page.evaluate(() => void (location.hash = '/pages/messages/chat?friendid=1005&type=user'))
  const field = page.getByPlaceholder('说点什么…')
  await field.fill('周末有空吗')
  // Starts to listen before the request is let go, else the response could pass unnoticed.
  const told = page.waitForResponse(/op=qvx_init/)
  answer()
  await told
  // That no dialog comes can be judged only after giving it time to come.
  await page.waitForTimeout(2000)
  expect(await page.getByRole('dialog').count()).toBe(0)
  await page.goBack()
  await page.getByRole('dialog').getByText('VIP即将到期').waitFor()
  await press('知道了')
  await close()
})

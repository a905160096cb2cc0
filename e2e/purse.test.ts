/*
 * Tests where coins, commission, invitations and points go, with a fresh app and a known person
 * for each case. Most steps wait for a text with a number in it, so a sum that was booked twice
 * shows up as a wrong balance or as a second entry in the list. `loseAnswer` stands between page
 * and service for the case in which the two disagree about what has happened.
 */
import type { Page, Route } from 'playwright-core'
import { expect, it } from 'vitest'
import { askDev, openApp, openAs, serviceAddress } from './app'

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).tap()

/** The service does what it is asked for, but its answer never arrives. */
async function loseAnswer(page: Page, op: string) {
  const lose = async (route: Route) => {
    // The request really reaches the service here. The abort that follows makes the page see a
    // network failure.
    await route.fetch()
    await route.abort()
  }
  // One time only: the next request with this text in its query goes through, which lets the retry
  // succeed.
  await page.route((url) => url.search.includes(op), lose, { times: 1 })
}

it('exchanges coins once, although the answer was lost and the user tries again', async () => {
  const { page, errors, close } = await openAs(1001, '/pages/mine/copper')
  // Waits until the page has made its own choice, which could otherwise replace the tap on 100文.
  await page.getByRole('radio', { name: '500文', checked: true }).waitFor()
  await page.getByRole('radio', { name: '100文' }).tap()
  await press(page, '立即兑换')
  await press(page, '确定')
  await page.getByText('今日已兑 1 / 10 棋币').waitFor()
  await page.getByRole('radio', { name: '100文', checked: true }).waitFor()
  await page.getByRole('radio', { name: '500文' }).tap()
  await loseAnswer(page, 'op=exchange')
  await press(page, '立即兑换')
  await press(page, '确定')
  await page.getByText('网络异常，请稍后重试').waitFor()
  errors.length = 0
  await press(page, '立即兑换')
  await press(page, '确定')
  await page.getByText('兑换成功，到账 5 棋币').waitFor()
  // 100文 gave 1 coin and 500文 gives 5, so the day stands at 6. Had the lost request and its
  // repetition both counted, it would be 11.
  await page.getByText('今日已兑 6 / 10 棋币').waitFor()
  await press(page, '明细')
  await page.getByText('-500').waitFor()
  expect([await page.getByText('-500').count(), errors]).toEqual([1, []])
  await close()
})

it('withdraws commission once however often the button is tapped, and shows what became of it', async () => {
  const { page, errors, close } = await openAs(1001, '/pages/mine/reward')
  await page.getByText('35.70').waitFor()
  await press(page, /^提现$/)
  // It looks out of reach, and says why.
  await page.getByRole('radio', { name: '50元' }).tap({ force: true })
  await press(page, '提交申请')
  await page.getByText('超出可提现佣金').waitFor()
  await page.getByRole('radio', { name: '20元' }).tap()
  await page.getByRole('button', { name: '提交申请' }).dblclick()
  await page.getByText('提现 20 元到微信钱包？').waitFor()
  // Both double clicks, here and on the form, may lead to one withdrawal: 35.70 less 20 leaves
  // 15.70, and the list must hold a single -20.
  await page.getByRole('dialog').getByRole('button', { name: '提现' }).dblclick()
  await page.getByText('已申请提现 20 元').waitFor()
  await page.getByText('15.70').waitFor()
  await press(page, '提现记录')
  await page.getByText('状态：审核中').waitFor()
  await askDev(await serviceAddress(), 'clock', { ms: 60_000 })
  await page.reload()
  await page.getByText('状态：已打款').waitFor()
  expect([await page.getByText('-20').count(), errors]).toEqual([1, []])
  await close()
})

it('counts whoever opens an account after an invitation as a friend of the one who sent it', async () => {
  const { page, context, errors, close } = await openAs(1005, '/pages/mine/team')
  // Needed before the link can be read back from the clipboard below.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByText('暂无成员信息').waitFor()
  await press(page, '立即邀请赚钱')
  await press(page, '复制链接')
  await page.getByText('分享链接已复制').waitFor()
  const link = await page.evaluate(() => navigator.clipboard.readText())

  const friend = await openApp()
  await friend.page.goto(link)
  await friend.page.locator('[data-page="pages/tabs/play"]').waitFor()
  // The new query forces a full load, so the invitation has to outlast the page that the link
  // opened.
  await friend.page.goto(`${new URL(link).origin}/?later#/pages/samples/login`)
  await press(friend.page, '领取')
  await press(friend.page, '继续使用游客账号')
  await press(friend.page, '同意并继续')
  // The account exists once this is stored. Reloading the other page earlier could show a list
  // without the friend.
  await friend.page.waitForFunction(() => localStorage.getItem('userinfo'))
  await page.reload()
  await page.getByRole('tab', { name: '一级（1）' }).waitFor()
  await page.getByText(/^棋友\d+/).waitFor()
  expect([errors, friend.errors]).toEqual([[], []])
  await Promise.all([close(), friend.close()])
})

it('buys a coupon with points, and says when they are too few', async () => {
  const { page, errors, close } = await openAs(1001, '/pages/mine/coupon')
  await page.getByRole('tab', { name: '可用（2）' }).waitFor()
  await press(page, '兑换中心')
  const offers = page.getByRole('article')
  const buy = async (worth: string) => {
    await offers.filter({ hasText: worth }).getByRole('button', { name: '兑换' }).tap()
    // Looked up inside the dialog, because the buttons of the offers have the same name.
    await page.getByRole('dialog').getByRole('button', { name: '兑换' }).tap()
  }
  await buy('800 积分')
  await page.getByText('已领取 20 元代金券').waitFor()
  await page.getByText('当前积分').waitFor()
  // It looks out of reach, and says why before it asks anything.
  await offers.filter({ hasText: '800 积分' }).getByRole('button', { name: '兑换' }).tap({ force: true })
  await page.getByText('积分不足').waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
  await page.goBack()
  // There were 2 before, so exactly one coupon was added: the refused second attempt gave nothing.
  await page.getByRole('tab', { name: '可用（3）' }).waitFor()
  await page.getByRole('tab', { name: '不可用（1）' }).tap()
  await page.getByText('已过期').waitFor()
  expect(errors).toEqual([])
  await close()
})

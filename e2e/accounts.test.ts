/*
 * Goes through the ways into an account in a real browser: guest, WeChat, QQ, phone number and a
 * scanned code. The helpers press buttons by their exact names, answer the company's page in its
 * frame, or let a second phone answer a code. The tests then look at the userinfo record in
 * localStorage as well as at the page, since a title alone doesn't tell whose account is open.
 * They also expect that the page has logged no errors.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { askDev, openApp, openAs, serviceAddress } from './app'

const sample = '/#/pages/samples/login'
/**
 * The text goes in as an argument because the function runs in the page, where the test's own
 * variables don't exist.
 */
const titled = (page: Page, title: string) => page.waitForFunction((text) => document.title === text, title)
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
/**
 * Without a record this gives an empty object, so uid and usertype are undefined and nothing
 * throws.
 */
const user = (page: Page) => page.evaluate(() => JSON.parse(localStorage.getItem('userinfo') ?? '{}') as { uid: number; usertype: string })

/** Says yes as this account on the page that stands for the company. */
async function authorise(page: Page, company: string, account: string) {
  // A frame locator looks the frame up anew for each action, so it still works after the page was
  // reloaded.
  const frame = page.frameLocator('iframe')
  await frame.getByLabel(`${company}账号`).fill(account)
  await frame.getByRole('button', { name: '同意' }).tap()
}

/** Where the code leads that this tap brings; another phone reads it. */
async function scanned(page: Page, button: string): Promise<Page> {
  // The wait begins before the tap; begun after it, it could miss the request that carries the
  // deviceId.
  const asked = page.waitForRequest((request) => request.url().includes('op=getUserinfo'))
  await press(page, button)
  const deviceId = new URLSearchParams((await asked).postData() ?? '').get('deviceId')
  await page.getByRole('img', { name: '二维码' }).waitFor()
  // A page from the browser itself gets a context of its own and shares no storage with the first
  // phone. It has no touch either: answer it with click, as tap would throw.
  const other = await page.context().browser()!.newPage()
  // The button's name decides the company: 切换QQ扫码登录 leads to op=qq, 同意并继续 to op=weixin.
  await other.goto(`${await serviceAddress()}/app/index.php?do=login&op=${button.includes('QQ') ? 'qq' : 'weixin'}&deviceId=${deviceId}`)
  return other
}

async function playAsGuest() {
  const app = await openApp(sample)
  await press(app.page, '领取')
  await press(app.page, '继续使用游客账号')
  await press(app.page, '同意并继续')
  return app
}

it('joins a guest’s account to WeChat, which opens it elsewhere, and offers it to a guest who wants the same', async () => {
  const bind = '#/pages/mine/bind-account'
  const first = await playAsGuest()
  await first.page.evaluate((url) => void (location.hash = url), bind)
  await press(first.page, '绑定微信')
  await authorise(first.page, '微信', '渔翁')
  await first.page.getByText('绑定成功').waitFor()
  // The uid is kept for the second guest, who must meet this very number in the question and again
  // after signing in.
  const { uid, usertype } = await user(first.page)
  expect(usertype).toBe('weixin')
  await titled(first.page, '我的')

  const second = await playAsGuest()
  await second.page.evaluate((url) => void (location.hash = url), bind)
  await press(second.page, '绑定微信')
  await authorise(second.page, '微信', '渔翁')
  await second.page.getByText(`它已经是账号 ID ${uid}`).waitFor()
  // Finding the account taken has changed nothing yet: he stays a guest until he chooses the other
  // one.
  expect((await user(second.page)).usertype).toBe('yk')
  await press(second.page, '登录那个账号')
  // It is told for a moment only.
  const told = first.page.getByText('账号在其他地方登录').waitFor()
  // The code of the first try is used up.
  await authorise(second.page, '微信', '渔翁')
  await titled(second.page, '下棋')
  expect((await user(second.page)).uid).toBe(uid)
  await told
  expect([first.errors, second.errors]).toEqual([[], []])
  await Promise.all([first.close(), second.close()])
})

it('signs in whoever proves himself after the app was loaded anew', async () => {
  const { page, errors, close } = await openApp(sample)
  await press(page, '领取')
  await press(page, '微信')
  await press(page, '同意并继续')
  await page.frameLocator('iframe').getByLabel('微信账号').waitFor()
  // The reload drops what the page held in memory while the company's answer is still open, so the
  // login can end only through what outlasts it.
  await page.reload()
  await authorise(page, '微信', '急性子')
  await titled(page, '下棋')
  expect([(await user(page)).usertype, errors]).toEqual(['weixin', []])
  await close()
})

it('gives a new number to the account that a company’s login brings', async () => {
  const mobile = '13900000077'
  const { page, errors, close } = await openApp(sample)
  await press(page, '领取')
  await press(page, '手机号登录')
  await press(page, '同意并继续')
  await page.getByLabel('手机号').pressSequentially(mobile)
  await press(page, '下一步')
  await page.getByText('验证码已发送至').waitFor()
  // Asked only after the page says that the code was sent, or there might be none for this number
  // yet.
  const { code } = await askDev<{ code: string }>(await serviceAddress(), 'sms', { mobile })
  await page.getByLabel('验证码').pressSequentially(code)
  await press(page, '绑定 QQ')
  // Back without an answer: the number still waits.
  await press(page, '关闭')
  await page.getByText('已取消QQ授权').waitFor()
  await press(page, '绑定 QQ')
  await authorise(page, 'QQ', '新棋友')
  // The tap on 领取 that led to the login takes effect after it, without a second tap.
  await page.getByText('已领取 1 次').waitFor()
  expect([(await user(page)).usertype, errors]).toEqual(['qq', []])
  await close()
})

it('keeps who is signed in until somebody else is', async () => {
  const { page, errors, close } = await openAs(1003, '/pages/mine/settings')
  const before = await user(page)
  await press(page, '切换账户')
  await page.getByRole('dialog').getByText('当头一炮').waitFor()
  await press(page, '登录其他账号')
  await press(page, '扫码登录')
  const other = await scanned(page, '同意并继续')
  await other.getByRole('button', { name: '拒绝' }).click()
  await page.getByRole('button', { name: '已拒绝授权，点击刷新' }).waitFor()
  // The whole record is compared, so a refused scan may not alter even one field of it.
  expect(await user(page)).toEqual(before)

  // This button changes the company and brings a new code in one tap, so the same helper can wait
  // for its request.
  const friend = await scanned(page, '切换QQ扫码登录')
  await friend.getByLabel('QQ账号').fill('另一位')
  await friend.getByRole('button', { name: '同意' }).click()
  await titled(page, '下棋')
  await page.getByText('另一位').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('reminds a guest on his own page until his account is bound', async () => {
  const { page, errors, close } = await openApp('/#/pages/tabs/mine')
  await page.getByText('点击登录').tap()
  await press(page, '继续使用游客账号')
  await press(page, '同意并继续')
  const card = page.getByRole('button', { name: '绑定账号，防止丢失' })
  await card.tap()
  await press(page, '绑定微信')
  await authorise(page, '微信', '守边人')
  await titled(page, '我的')
  expect([await card.count(), (await user(page)).usertype]).toEqual([0, 'weixin'])
  // Whoever signs out leaves nothing of his own behind.
  await press(page, '设置')
  await press(page, '退出登录')
  await press(page, '退出')
  await titled(page, '登录')
  // Only the hash changes, so the app isn't loaded anew, and whatever it still held of the old
  // account would show.
  await page.evaluate(() => (location.hash = '/pages/tabs/mine'))
  await page.getByText('点击登录').waitFor()
  expect(await page.getByRole('button', { name: '铜钱' }).innerText()).not.toMatch(/\d/)
  // Whoever signs in to share his card is known to the page, too.
  await press(page, '我的名片')
  await press(page, '微信')
  await press(page, '同意并继续')
  await authorise(page, '微信', '守边人')
  // The dialog opens without another tap on the card: what he wanted is remembered through the
  // login.
  await page.getByRole('dialog', { name: '分享给' }).waitFor()
  expect([await page.getByText('点击登录').count(), errors]).toEqual([0, []])
  await close()
})

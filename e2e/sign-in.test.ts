/*
 * Walks the ways into an account: a phone number with a code, a guest's account, and a login that
 * was ended or has expired. Most tests start on a page of samples where 领取 needs an account; its
 * line of text names the account and counts what was claimed, which shows whether the interrupted
 * wish was carried out, and how often. Codes are asked from the service instead of being read from
 * a message. Each test opens an app of its own and closes it.
 */
import { expect, it } from 'vitest'
import type { Page } from 'playwright-core'
import { askDev, openApp, serviceAddress } from './app'

/**
 * Without its first character this is the bare hash, "#/pages/samples/login", which moves the
 * running app without loading it anew.
 */
const sample = '/#/pages/samples/login'

const codeOf = async (mobile: string) => (await askDev<{ code: string }>(await serviceAddress(), 'sms', { mobile })).code
const titled = (page: Page, title: string) => page.waitForFunction((text) => document.title === text, title)
const state = (page: Page) => page.locator('[data-page="pages/samples/login"] p')

async function playAsGuest(page: Page) {
  await page.getByRole('button', { name: '继续使用游客账号' }).tap()
  await page.getByRole('button', { name: '同意并继续' }).tap()
}

it('asks for consent, signs in with the fourth digit and does once what the user wanted', async () => {
  const { page, errors, close } = await openApp(sample)
  const number = page.getByLabel('手机号')
  async function typeNumber() {
    await page.getByRole('button', { name: '领取' }).tap()
    await page.getByRole('button', { name: '手机号登录' }).tap()
    await page.getByRole('button', { name: '同意并继续' }).tap()
    // Typed key by key, as the field groups the digits while they come: 13800001002 turns into 138
    // 0000 1002.
    await number.pressSequentially('13800001002')
  }
  await typeNumber()
  expect(await number.inputValue()).toBe('138 0000 1002')
  await page.getByRole('button', { name: '下一步' }).tap()

  const digits = page.getByLabel('验证码')
  await page.getByText('+86 138 0000 1002').waitFor()
  // Asked for only when the page shows the number the code went to; earlier there might be none
  // yet.
  const code = await codeOf('13800001002')
  // Surely wrong and still four digits long: 0041 gives 0042, and 9999 wraps round to 0000. The
  // fourth digit submits it, so no button is pressed.
  await digits.pressSequentially(String((Number(code) + 1) % 10_000).padStart(4, '0'))
  await page.getByText('验证码不正确，还可以试 4 次').waitFor()
  // The field empties itself, so the next try is not appended to the wrong one.
  expect(await digits.inputValue()).toBe('')

  // Phones end an app while its user looks for the message: the code that is on its way still counts.
  await page.reload()
  await typeNumber()
  await page.getByRole('button', { name: '下一步' }).tap()
  await digits.pressSequentially(code)
  await page.getByText('登录成功').waitFor()
  await state(page).getByText('已领取 1 次').waitFor()
  // A second claim would come late and unannounced. After this pause the line must still read one,
  // and no dialog may be open.
  await page.waitForTimeout(500)
  expect(await state(page).innerText()).toMatch(/^账号 \d+，已领取 1 次$/)
  expect([await page.getByRole('dialog').count(), errors]).toEqual([0, []])
  await close()
})

it('says what is no number, and sends a new code at once when the old one is used up', async () => {
  const { page, close } = await openApp(sample)
  await page.getByRole('button', { name: '领取' }).tap()
  await page.getByRole('button', { name: '手机号登录' }).tap()
  await page.getByRole('button', { name: '同意并继续' }).tap()
  const number = page.getByLabel('手机号')
  // No mobile number begins with 128. The complaint comes without a press of 下一步.
  await number.pressSequentially('12800138001')
  await page.getByText('请输入正确的手机号').waitFor()
  await number.fill('13800138001')
  await page.getByRole('button', { name: '下一步' }).tap()
  const digits = page.getByLabel('验证码')
  // A running countdown shows that a new code normally has to be waited for.
  await page.getByText(/^重新发送 \d+s$/).waitFor()
  const wrong = String((Number(await codeOf('13800138001')) + 1) % 10_000).padStart(4, '0')
  // Five tries belong to a code. Each message is awaited before the next try, because the field
  // has to be empty again by then.
  for (const left of ['还可以试 4 次', '还可以试 3 次', '还可以试 2 次', '还可以试 1 次', '已输错 5 次']) {
    await digits.pressSequentially(wrong)
    await page.getByText(left).waitFor()
  }
  await page.getByRole('button', { name: '重新发送' }).tap()
  await page.getByRole('status').getByText('验证码已发送').waitFor()
  await close()
})

it('leads through the login page back to where the user was, and a guest back to his account', async () => {
  // With "bare" the wish leads to the login page instead of a dialog on the same page.
  const { page, errors, close } = await openApp(`${sample}?bare`)
  await page.getByRole('button', { name: '领取' }).tap()
  await titled(page, '登录')
  await playAsGuest(page)
  await titled(page, '样品')
  await state(page).getByText('已领取 1 次').waitFor()
  const account = /账号 \d+/.exec(await state(page).innerText())?.[0]
  // Kept from before signing out, to be put back afterwards as if the device had never forgotten
  // it.
  const login = await page.evaluate(() => localStorage.getItem('userinfo') ?? '')

  await page.getByRole('button', { name: '退出登录' }).tap()
  await titled(page, '登录')
  // Whoever kept the old login gets nowhere with it.
  await page.evaluate((old) => localStorage.setItem('userinfo', old), login)
  // The query changes the address before the hash, so the browser loads the app anew and it reads
  // the old login from storage. A change of the hash alone would not do that.
  await page.goto(`${await serviceAddress()}/?again${sample.slice(1)}`)
  await page.getByText('会话已失效，请重新登录').waitFor()
  await titled(page, '登录')

  await playAsGuest(page)
  await titled(page, '下棋')
  // After this login the guest lands on 下棋, so the test goes to the sample by itself.
  await page.evaluate((url) => (location.hash = url), sample.slice(1))
  // The same number as before proves that he got his own account back and not a fresh one.
  await state(page).getByText(`${account}，已领取 0 次`).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('goes on in memory when the device keeps nothing, with one guest', async () => {
  const { page, errors, close } = await openApp(sample)
  // This holds for the loaded document only. A reload would bring the real setItem back, so the
  // rest of the test moves by the hash.
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('', 'QuotaExceededError')
    }
  })
  const signIn = async () => {
    await playAsGuest(page)
    await page.getByText('本机无法保存数据').waitFor()
  }
  await page.getByRole('button', { name: '领取' }).tap()
  await signIn()
  await state(page).getByText('已领取 1 次').waitFor()
  const account = /账号 \d+/.exec(await state(page).innerText())?.[0]
  await page.getByRole('button', { name: '退出登录' }).tap()
  await titled(page, '登录')
  await signIn()
  await titled(page, '下棋')
  await page.evaluate((url) => (location.hash = url), sample.slice(1))
  // With nothing written to storage, the account can only have been remembered in memory.
  await state(page).getByText(`${account}，已领取 0 次`).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('says once that a login has expired, and shows one login page', async () => {
  const { page, close } = await openApp(sample)
  // An expiry of 1 is long past. The reload makes the app read it as it starts.
  await page.evaluate(() => localStorage.setItem('userinfo', JSON.stringify({ uid: 1, originuid: 'old', usertype: 'yk', userexpire: 1 })))
  await page.reload()
  await page.getByText('登录已过期，请重新登录').waitFor()
  await titled(page, '登录')
  // Leaves time for a second login page to open on top of the first, which the count below would
  // find.
  await page.waitForTimeout(500)
  expect(await page.locator('[data-page]').count()).toBe(1)
  await close()
})

/*
 * Runs the built app on a FakePhone and checks what it asks of the phone when it is left, saves a
 * picture, takes a payment, updates itself or downloads films. Each test makes its own phone,
 * prepares it and then opens the app, so that the app finds the prepared state when it starts.
 * Pages are driven by labels and hash routes, the service by its dev helpers, and the outcome is
 * read from the phone's calls, asked and files as well as from the page.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { writeReceipt } from '../service/orders/store-receipt'
import { askDev, serviceAddress, showFilmButtons } from './app'
import { move } from './board'
import { openLine } from './line'
import { FakePhone } from './phone/fake-phone'
import { storeKey } from './service'

const dev = async <T>(helper: string, fields: object) => askDev<T>(await serviceAddress(), helper, fields)
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().tap()
const go = (page: Page, route: string) => page.evaluate((next) => (location.hash = next), route)

/** By the code that the service has sent to this number. */
async function signIn(page: Page, mobile: string): Promise<void> {
  await press(page, '手机')
  await press(page, '同意并继续')
  await page.getByLabel('手机号').pressSequentially(mobile)
  await press(page, '下一步')
  await page.getByText('验证码已发送至').waitFor()
  await page.getByLabel('验证码').pressSequentially((await dev<{ code: string }>('sms', { mobile })).code)
  await page.getByText('登录成功').waitFor()
}

it('uses a service elsewhere, and the back key closes what is on top until the app goes behind the others', async () => {
  const phone = new FakePhone()
  const { page, errors, close } = await phone.open('/pages/login/index')
  await press(page, '手机')
  await press(page, '不同意并退出APP')
  // The phone only notes exitApp and ends nothing, so the same page runs on and can still sign in.
  await expect.poll(() => phone.count('App.exitApp')).toBe(1)
  await phone.pressBack()
  await signIn(page, '13800001002')

  // Red moves first and has one legal move: from column 4, row 9, the king may not go to column 3,
  // where it would face the black king, nor to row 8, which a rook holds, so it goes to column 5.
  // The other black rook then mates from column 1, row 0, down to row 9. The user sees the board
  // from black's side, where these squares are 8 minus the column and 9 minus the row: [7, 9] to
  // [7, 0].
  await page.evaluate((ts) => localStorage.setItem('aiEditFenResult', `@json:{"fen":"1r1k5/9/9/9/9/9/9/9/r8/4K4 w - - 0 0","ts":${ts}}`), Date.now())
  await go(page, '/pages/play/ai-setup')
  await press(page, /^您执红/)
  await press(page, '开始挑战')
  await page.getByText('轮到您走').waitFor()
  await move(page, [7, 9], [7, 0])
  await page.getByAltText('胜', { exact: true }).waitFor()
  expect(phone.calls).toContain('KeepAwake.keepAwake')

  await go(page, '/pages/user/profile?infoUid=1003')
  await press(page, '私信')
  await press(page, '更多')
  // The wait for the chooser must begin before the tap, or its event could pass unheard.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '照片')])
  await chooser.setFiles({ name: '棋盘.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await press(page, '查看图片')
  const preview = page.getByRole('dialog', { name: '图片预览' })
  await preview.waitFor()
  await phone.pressBack()
  await preview.waitFor({ state: 'detached' })
  await phone.pressBack()
  await page.getByRole('button', { name: '私信' }).waitFor()
  expect(phone.count('App.minimizeApp')).toBe(0)
  // Back is pressed about once a second until the app goes behind the others, however many pages
  // lie below. Looking at the count again before each press avoids one press too many, which would
  // make it 2.
  await expect.poll(async () => {
    // The last press may have been heard meanwhile.
    if (phone.count('App.minimizeApp') === 0) await phone.pressBack()
    return phone.count('App.minimizeApp')
  }, { interval: 1000 }).toBe(1)
  for (const times of [2, 3]) {
    await phone.pressBack()
    await expect.poll(() => phone.count('App.minimizeApp')).toBe(times)
  }

  expect(errors).toEqual([])
  await close()
})

it('shows a film over the whole screen, and puts a picture of it into the album', async () => {
  const phone = new FakePhone()
  // Comes before open, because the app looks for its user in the phone's preferences when it
  // starts.
  await phone.signIn(1002)
  const { page, errors, close } = await phone.open('/pages/lesson/detail?id=21')
  await press(page, '播放')
  const seconds = () => page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)
  await expect.poll(seconds).toBeGreaterThan(0.5)
  const control = async (name: string) => {
    await showFilmButtons(page)
    await page.getByRole('button', { name, exact: true }).click()
  }
  await control('全屏')
  await control('截图')
  await page.getByText('已保存到相册').waitFor()
  expect(phone.asked.get('Media.savePhoto')).toMatchObject({ albumIdentifier: '/media/Zanqo象棋', path: expect.stringMatching(/^data:image\/png/) })
  await phone.pressBack()
  await expect.poll(() => phone.calls.filter((call) => call.startsWith('StatusBar'))).toEqual(['StatusBar.setOverlaysWebView', 'StatusBar.hide', 'StatusBar.show'])
  expect(errors).toEqual([])
  await close()
})

it('still knows who is signed in, and what he has paid, when the phone has emptied its web view', async () => {
  const receipt = writeReceipt({ transactionId: 't1', productId: 'balance.6' }, storeKey)
  const phone = new FakePhone()
  const { page, errors, close } = await phone.open('/pages/login/index', {
    scheme: 'https',
    prepare: (context) => context.addInitScript((signed) => {
      // Makes the app take the device for an iPhone and lets its store return the receipt made
      // above.
      Object.assign(window, { kitDevice: { platform: 'ios' }, kitStandIns: { Store: { buy: async () => ({ receipt: signed, transactionId: 't1' }) } } })
    }, receipt),
  })
  await press(page, '微信登录')
  await press(page, '同意并继续')
  await page.frameLocator('iframe').getByLabel('微信账号').fill('渔翁')
  await page.frameLocator('iframe').getByRole('button', { name: '同意' }).tap()
  await page.getByText('登录成功').waitFor()
  // The service refuses the payment up to 20 times, so it is paid but not yet credited when the
  // app ends.
  await dev('fail', { op: 'pay/iap', errno: 50000, times: 20 })
  await go(page, '/pages/mine/balance')
  await page.getByRole('radio', { name: 'Apple 支付' }).tap()
  await press(page, '确认支付')
  await page.getByText('充值确认中').waitFor()
  await dev('fail', {})

  // Local storage is gone after this while the phone's preferences remain, so the sign-in and the
  // open payment must be found outside the web view.
  await phone.emptyWebView()
  await page.goto('https://localhost/#/pages/mine/balance')
  await page.getByText('充值已到账').waitFor()
  await page.getByText('6.00').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('hands a forced update to the installer, and asks again when the user comes back without it', async () => {
  const phone = new FakePhone()
  const newest = { versionCode: 2, versionName: '2.0', pkgUrl: 'https://updates.example/2.apk', forced: 1 }
  const { page, errors, close } = await phone.open('/pages/tabs/play', {
    prepare: (context) => context.route('**/update?**', (route) => route.fulfill({ json: { errno: 0, message: '', data: newest } })),
  })
  // Playwright refuses to tap when several elements match, so this also proves that the dialog has
  // a single button and thus no way to decline.
  const install = page.getByRole('dialog', { name: '新版本已就绪' }).getByRole('button')
  await install.tap()
  await expect.poll(() => phone.asked.get('FileOpener.open')?.contentType).toBe('application/vnd.android.package-archive')
  await page.evaluate(() => {
    for (const state of ['hidden', 'visible']) {
      // The page never really goes behind an installer, so its state is set by hand. Without
      // configurable the second round could not replace the value of the first.
      Object.defineProperty(document, 'visibilityState', { configurable: true, value: state })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })
  await install.tap()
  await expect.poll(() => phone.count('FileOpener.open')).toBe(2)
  expect([phone.count('Filesystem.downloadFile'), errors]).toEqual([1, []])
  await close()
})

it('keeps whole films alone, whatever happens on their way', async () => {
  const line = await openLine(await serviceAddress())
  await dev('give', { uid: 1005, lesson: 22 })
  const phone = new FakePhone()
  await phone.signIn(1005)
  const { page, close } = await phone.open('/pages/lesson/lesson-download?id=22', { service: line.address })
  const row = (index: number) => page.locator('.row').nth(index)
  for (const index of [0, 1]) await row(index).getByRole('checkbox').click()
  line.carry(100_000)
  await press(page, '添加下载（2）')
  // A percentage that begins with 1 to 9 shows that a part is stored, so the halt below comes in
  // the midst of the film and appendFile has something to add to.
  await row(0).getByText(/下载中 [1-9]/).waitFor()
  line.carry(0)
  await page.waitForTimeout(500)
  line.carry(100_000)
  await row(0).getByText('已下载').waitFor()
  // Slower now, so that the second film is still under way when it is cancelled.
  line.carry(20_000)
  await row(1).getByRole('button', { name: '取消' }).click()
  await row(1).getByText('未下载').waitFor()
  await expect.poll(() => [...phone.files.keys()]).toEqual(['file:///LIBRARY_NO_CLOUD/mydownloads/22/22_2201.mp4'])
  // It went on where it broke off.
  expect(phone.calls).toContain('Filesystem.appendFile')

  line.carry(Infinity)
  await row(0).getByRole('button', { name: '播放' }).click()
  // In a path such as /_capacitor_file_/LIBRARY_NO_CLOUD/mydownloads, element 1 after the split is
  // _capacitor_file_, which proves that the film plays from the phone and not from the service.
  const film = () => page.locator('video').evaluate((video: HTMLVideoElement) => [new URL(video.currentSrc).pathname.split('/')[1], video.currentTime > 0.5])
  await expect.poll(film).toEqual(['_capacitor_file_', true])
  await close()
})

/*
 * Checks single pages of the app, from lists, switches and long texts to the web shell and signing
 * out. Each test opens an app of its own and closes it at the end. What the pages cannot show is
 * asked of the service through `dev`: it makes a request fail or answer with given data, and tells
 * which requests came in. One test stops the service and has to start it again, since the tests
 * after it need it.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { askDev, openApp, openAs, serviceAddress } from './app'
import { restartService, stopService } from './service'

const dev = async <T = unknown>(helper: string, fields: object) => askDev<T>(await serviceAddress(), helper, fields)

/** Pulls a list down by this many px after it has begun to follow the finger. */
async function pull(page: Page, distance: number): Promise<void> {
  // Sends raw touch events over the DevTools protocol, since a tap cannot drag. The finger goes
  // down at 200 and first moves 40 px to 240; `distance` counts from there, so 44 lets go at 284.
  const finger = await page.context().newCDPSession(page)
  // The protocol wants an empty list of points for `touchEnd`, so leaving out `y` means that no
  // finger is left on the screen.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 180, y }] })
  await send('touchStart', 200)
  await send('touchMove', 240)
  await send('touchMove', 240 + distance)
  await send('touchEnd')
  await finger.detach()
}

it('loads a list to its end and anew when it is pulled down', async () => {
  const { page, errors, close } = await openAs(1001, '/pages/mine/score-record')
  const rows = page.locator('article')
  await rows.first().waitFor()
  // Each try scrolls to the last row, which makes the list load more, until the end mark appears.
  await expect.poll(async () => {
    await rows.last().scrollIntoViewIfNeeded()
    return page.getByText('没有更多了').count()
  }).toBe(1)
  expect(await rows.count()).toBe(46)

  await rows.first().scrollIntoViewIfNeeded()
  const asked = async () => (await dev<unknown[]>('log', { op: 'ws.wsHandler.getScoreRecord' })).length
  const before = await asked()
  // 44 and 45 px stand on either side of the limit: the first must ask for nothing, the second
  // must load the list anew.
  await pull(page, 44)
  // That no request comes cannot be polled for, so the test gives a wrong one time to show up
  // before it counts.
  await page.waitForTimeout(400)
  expect(await asked()).toBe(before)
  await pull(page, 45)
  // The list falls back from 46 rows to the 20 of its first load, which shows that it was replaced
  // and not added to.
  await expect.poll(() => rows.count()).toBe(20)
  expect([await asked(), errors]).toEqual([before + 1, []])
  await close()
})

it('says that the service is away, and goes on when it is back', async () => {
  const { page, close } = await openAs(1001, '/pages/mine/score-record')
  await page.getByText('评测对局获胜').first().waitFor()
  await stopService()
  await page.getByRole('tab', { name: '信用分' }).tap()
  // Read at once and without polling: the rows of the old tab must be gone before the new one has
  // an answer.
  expect(await page.locator('article').count()).toBe(0)
  await page.getByRole('button', { name: '重新加载' }).waitFor()
  // The service has to return at the same origin, as the open page goes on asking there. The
  // reload button is not pressed, so the page must recover by itself.
  await restartService(new URL(page.url()).origin)
  await page.getByText('按时完成对局').waitFor()
  expect(await page.getByText('评测对局获胜').count()).toBe(0)
  await close()
})

it('takes people off the blacklist, the last one too', async () => {
  const { page, errors, close } = await openAs(1001, '/pages/user/blacklist')
  const remove = page.getByRole('button', { name: '取消拉黑' })
  await remove.first().waitFor()
  // The loop counts down from the first number of buttons; with three it expects 2, 1 and 0.
  // Waiting for each count keeps the next tap from hitting a row that is about to go.
  for (let left = await remove.count(); left > 0; left--) {
    await remove.first().tap()
    await page.getByRole('button', { name: '确定' }).tap()
    await expect.poll(() => remove.count()).toBe(left - 1)
  }
  await page.getByText('暂无拉黑用户').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('shows the text of an agreement and runs nothing in it', async () => {
  const { page, errors, close } = await openApp()
  // Each piece of script in the text would set the same title, so the one check of the title below
  // covers them all.
  const bad = "document.title = 'bad'"
  const html =
    `<h2 style="font-size:30px; position:fixed">标题</h2><p onclick="${bad}">正文</p><a href="javascript:${bad}">链接</a>` +
    `<img src="/static/none.png" onerror="${bad}"><script>${bad}</script><iframe srcdoc="x"></iframe><svg onload="${bad}"></svg>`
  await dev('fail', { op: 'common/getText', data: html })
  await page.goto(`${await serviceAddress()}/#/pages/common/agreement?type=privacy`)
  const text = page.locator('[data-page="pages/common/agreement"] main')
  await text.getByText('正文').tap()
  await text.getByText('链接').tap()
  // Of the heading's style only the size is left, with 30px turned into 1.125rem; the fixed
  // position is gone.
  expect(await text.locator('h2').getAttribute('style')).toBe('font-size: 1.125rem')
  expect(await text.locator('a, script, iframe, svg, [onclick], [onerror]').count()).toBe(0)
  expect(await page.title()).toBe('协议')
  // The picture in the text does not exist, so a 404 is expected among the errors.
  expect(errors.filter((error) => !error.includes('404'))).toEqual([])
  await close()
})

it('shows no foreign web page inside the app', async () => {
  const { page, close } = await openApp('/#/pages/samples/index')
  // The address is encoded so that a `?`, `&` or `#` of its own does not break up the query around
  // it. Setting the hash moves on within the running app, without a reload.
  const open = (url: string) => page.evaluate((address) => (location.hash = `#/pages/common/web-shell?title=a&url=${address}`), encodeURIComponent(url))
  await open('https://foreign.example/')
  await page.getByText('链接不可用').waitFor()
  expect(await page.locator('iframe').count()).toBe(0)
  // The shell has to leave by itself after a refused address. Waiting for that keeps its going
  // back from undoing the next `open`.
  await page.waitForFunction(() => !location.hash.includes('web-shell'))
  await open(`${await serviceAddress()}/healthz`)
  await page.frameLocator('iframe').getByText('errno').waitFor()
  await close()
})

it('keeps a switch as the server has it, and those of the device without it', async () => {
  const { page, errors, close } = await openAs(1002, '/pages/mine/profile-edit?type=chess')
  const [sound, copper] = [page.getByRole('switch', { name: '游戏音效' }), page.getByRole('switch', { name: '显示铜钱挂件' })]
  const isOn = (which: typeof sound) => which.getAttribute('aria-checked')
  await expect.poll(() => isOn(sound)).toBe('true')
  await dev('fail', { op: 'ws.wsHandler.updateSetting', errno: 40000, message: '现在不能修改' })
  await sound.tap()
  await page.getByText('现在不能修改').waitFor()
  expect(await isOn(sound)).toBe('true')
  await sound.tap()
  await copper.tap()
  await page.getByText('已隐藏（仅本机）；铜钱照常计入').waitFor()
  // Two requests, for three taps: the refused and the accepted one for the sound. The copper
  // switch is kept on the device and sends nothing.
  expect(await dev<unknown[]>('log', { op: 'ws.wsHandler.updateSetting' })).toHaveLength(2)

  await page.reload()
  // The switches expected below are off, which could also be how they look before the settings
  // arrive. Waiting for one that turns on makes sure that they have been loaded.
  await expect.poll(() => isOn(page.getByRole('switch', { name: '接收对方消息' }))).toBe('true')
  expect([await isOn(sound), await isOn(copper), errors]).toEqual(['false', 'false', []])
  await close()
})

it('signs out on the settings page', async () => {
  const { page, errors, close } = await openAs(1002, '/pages/mine/settings')
  await page.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '退出' }).tap()
  await page.waitForFunction(() => document.title === '登录')
  await page.evaluate(() => (location.hash = '#/pages/mine/settings'))
  await page.getByRole('button', { name: '立即登录' }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('jumps to the sections of a long page, and follows it', async () => {
  const { page, errors, close } = await openAs(1001, '/pages/samples/anchors')
  const active = () => page.locator('[role=tab][aria-selected=true]').textContent()
  const scroll = (top: number) => page.locator('[data-page="pages/samples/anchors"] .kit-scroller').evaluate((element, to) => element.scrollTo(0, to), top)
  await page.getByText('名局').first().waitFor({ state: 'attached' })
  expect(await page.getByRole('tab').first().isVisible()).toBe(false)
  await scroll(700)
  await expect.poll(active).toBe('中局')
  await page.getByRole('tab', { name: '残局' }).tap()
  // The scroll may take a while, so the position is polled until the top of the section is at most
  // 88 px from the top of the screen.
  await expect.poll(() => page.locator('#anchor-2').evaluate((element) => Math.round(element.getBoundingClientRect().top))).toBeLessThanOrEqual(88)
  expect([await active(), await page.locator('#anchor-1').isVisible()]).toEqual(['残局', true])
  // For a moment the chosen tab stays chosen, wherever the page is.
  await page.waitForTimeout(900)
  await scroll(0)
  await expect.poll(active).toBe('开局')
  expect(errors).toEqual([])
  await close()
})

it("copies the judge's trace with a long press, not with a tap", async () => {
  const { page, context, close } = await openApp()
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.evaluate(() => localStorage.setItem('__velk_foulTrace__', '@json:["a","b"]'))
  await page.evaluate(() => (location.hash = '#/pages/mine/about'))
  const version = page.getByText('版本 ')
  await version.tap()
  // `delay` is the time between pressing and letting go, which makes this click a long press.
  await version.click({ delay: 600 })
  await page.getByText('诊断日志已复制（2条）').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('a\nb')
  await close()
})

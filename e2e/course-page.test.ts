import { beforeAll, expect, it } from 'vitest'
import { askDev, openApp, openAs, serviceAddress } from './app'

const course = '/pages/lesson/detail?id=22'
const give = async (uid: number, gift: object) => askDev(await serviceAddress(), 'give', { uid, ...gift })

beforeAll(async () => {
  await give(1003, { courseMembership: 22 })
  await give(1005, { lesson: 22 })
})

it.each([
  ['a visitor', 0, ['详情', '试听', '评价'], '购买 ¥199'],
  ['a member', 1003, ['讨论', '课程目录', '评价'], '购买 ¥199'],
  ['an owner', 1005, ['讨论', '课程目录', '评价'], '继续学习'],
])('offers %s what he can do with a course', async (_, uid, tabs, button) => {
  const { page, close } = uid ? await openAs(uid, course) : await openApp(`/#${course}`)
  await page.getByRole('tab', { name: tabs[1] }).waitFor()
  expect((await page.getByRole('tab').allInnerTexts()).map((text) => text.replace(/\(.*/, ''))).toEqual(tabs)
  await page.getByRole('button', { name: button }).waitFor()
  if (uid) {
    await page.getByRole('button', { name: '更多' }).click()
    await page.getByRole('button', { name: '课程详情' }).click()
    // An owner has that button on the page below, too.
    await page.locator('[data-page="pages/lesson/lesson-detail-more"]').getByRole('button', { name: '继续学习' }).click()
  }
  await page.getByRole('tab', { name: tabs[1] }).click()
  expect(await page.getByText('购买可观看').count() > 0).toBe(uid === 0)
  await close()
})

it('leads from the name of a mate to its film, the cashier, the practice and on', async () => {
  await give(1002, { balance: 20_000 })
  const { page, errors, close } = await openAs(1002, '/pages/lesson/list')
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()
  const video = page.locator('video')
  const skipToEnd = async () => {
    await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.currentTime)).toBeGreaterThan(0)
    await video.evaluate((film: HTMLVideoElement) => void (film.currentTime = film.duration - 0.3))
  }
  await page.getByPlaceholder('搜索课程/老师').fill('卧槽马')
  await press('搜索')
  await press(/基本杀法精讲.*卧槽马/)
  const film = page.getByRole('button', { name: /^卧槽马/ })
  await film.waitFor()
  expect(await video.count()).toBe(0)
  await film.dblclick()
  await skipToEnd()
  await video.evaluate((element) => element.setAttribute('data-first', ''))
  await page.getByText('接下来').waitFor()
  await page.locator('.end').getByRole('button', { name: '练一练' }).waitFor()
  await press(/钓鱼马.*购买可观看/)
  await page.getByText('付费章节需购买课程才可观看~').waitFor()

  await press('购买 ¥199')
  await press('确认支付')
  await press('支付')
  await page.getByRole('tab', { name: '课程目录' }).waitFor()
  const placeTag = page.getByText('上次学到')
  expect([await page.getByText('购买可观看').count(), await page.locator('video[data-first]').count(), await placeTag.count()]).toEqual([0, 1, 0])
  await press('练一练')
  await page.locator('[data-page="pages/lesson/practice"] canvas').first().waitFor()
  await page.goBack()
  await press('退出')
  await page.locator('.end').getByRole('button', { name: '下一节' }).click()
  await skipToEnd()
  await page.getByText('自动播放下一节').waitFor()
  await expect.poll(() => video.evaluate((element: HTMLVideoElement) => element.currentTime)).toBeGreaterThan(0)
  await press(/^卧槽马/)
  expect(await placeTag.count()).toBe(0)
  expect(errors).toEqual([])
  await close()
})

it('leaves the list of a free course whole when its first film begins', async () => {
  const { page, close } = await openAs(1004, '/pages/lesson/detail?id=21')
  const begin = page.getByRole('button', { name: '立即学习' })
  await begin.waitFor()
  await page.mouse.move(180, 500)
  await page.mouse.wheel(0, 150)
  await begin.click()
  await expect.poll(() => page.locator('video').evaluate((film: HTMLVideoElement) => film.currentTime)).toBeGreaterThan(0.5)
  const [tabs, name] = await Promise.all([page.getByRole('tablist'), page.getByRole('heading', { name: /三招学会杀棋/ })].map((one) => one.boundingBox()))
  expect(name?.y).toBeGreaterThan((tabs?.y ?? 0) + (tabs?.height ?? 0))
  await close()
})

it('shows who comes for a section where it stands, though he may not watch it yet', async () => {
  const { page, close } = await openAs(1004, '/pages/lesson/detail?id=24&sid=2403')
  await page.getByText('付费章节需购买课程才可观看~').waitFor()
  await page.getByRole('button', { name: /左马盘河/ }).waitFor()
  await close()
})

it('keeps its tabs in reach without a network when it is scrolled', async () => {
  const { page, context, close } = await openAs(1005, course, { height: 600 })
  await page.getByRole('tab', { name: '评价' }).click()
  await page.getByText('点击进行评价').waitFor()
  await context.setOffline(true)
  await page.getByText('当前无网络').waitFor()
  await page.mouse.move(180, 400)
  await page.mouse.wheel(0, 400)
  const below = (y: number) => page.evaluate((at) => document.elementFromPoint(innerWidth / 2, at)?.textContent, y)
  await expect.poll(() => Promise.all([below(22), below(66)])).toEqual(['课程详情', '课程目录'])
  await close()
})

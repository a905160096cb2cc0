import { beforeAll, expect, it } from 'vitest'
import { askDev, openApp, openAs, serviceAddress } from './app'

const course = '/pages/lesson/detail?id=22'
const give = async (uid: number, gift: object) => askDev(await serviceAddress(), 'give', { uid, ...gift })

beforeAll(async () => {
  await give(1003, { courseMembership: 22 })
  await give(1005, { lesson: 22 })
})

it.each([
  ['a visitor', 0, ['详情', '试听', '评价'], '购买 ¥99'],
  ['a member', 1003, ['讨论', '课程目录', '评价'], '购买 ¥99'],
  ['an owner', 1005, ['讨论', '课程目录', '评价'], '已购买'],
])('offers %s what he can do with a course', async (_, uid, tabs, button) => {
  const { page, close } = uid ? await openAs(uid, course) : await openApp(`/#${course}`)
  await page.getByRole('tab', { name: tabs[1] }).waitFor()
  expect((await page.getByRole('tab').allInnerTexts()).map((text) => text.replace(/\(.*/, ''))).toEqual(tabs)
  await page.getByRole('button', { name: button }).waitFor()
  if (uid) {
    await page.getByRole('button', { name: '更多' }).click()
    await page.getByRole('button', { name: '课程详情' }).click()
    await page.getByRole('button', { name: '继续学习' }).click()
  }
  await page.getByRole('tab', { name: tabs[1] }).click()
  expect(await page.getByText('购买可观看').count() > 0).toBe(uid === 0)
  await close()
})

it('opens all of a course that is bought while its free section plays', async () => {
  await give(1002, { balance: 20_000 })
  const { page, errors, close } = await openAs(1002, course)
  await page.getByRole('button', { name: '播放', exact: true }).click()
  await page.locator('video').evaluate((video) => video.setAttribute('data-first', ''))
  await page.getByRole('tab', { name: '试听' }).click()
  await page.getByRole('button', { name: /购买可观看/ }).first().click()
  await page.getByText('付费章节需购买课程才可观看~').waitFor()

  await page.getByRole('button', { name: '购买 ¥99' }).click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await page.getByRole('button', { name: '支付', exact: true }).click()
  await page.getByRole('button', { name: '已购买' }).waitFor()
  expect(await page.getByText('购买可观看').count()).toBe(0)
  expect(await page.locator('video[data-first]').count()).toBe(1)
  expect(errors).toEqual([])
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

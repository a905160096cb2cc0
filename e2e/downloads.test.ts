import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { askDev, openApp, openAs, serviceAddress } from './app'
import { openLine } from './line'

const downloads = '/pages/lesson/lesson-download?id=22&title=%E6%9D%80%E6%B3%95'
/** Slow enough to come in between, also for whoever has to open the app first. */
const [slow, slower] = [100_000, 20_000]
const stateOf = async (page: Page) => (await page.locator('.row small').allInnerTexts()).map((text) => text.replace(/ · \d.*/, ''))

/** What the device keeps of the lesson. */
function filesOf(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    const folder = await (await (await navigator.storage.getDirectory()).getDirectoryHandle('mydownloads')).getDirectoryHandle('22')
    const names: string[] = []
    for await (const name of folder.keys()) names.push(name)
    return names.sort()
  })
}

/** It stays as long as it was. */
function damage(page: Page, name: string): Promise<void> {
  return page.evaluate(async (found) => {
    const folder = await (await (await navigator.storage.getDirectory()).getDirectoryHandle('mydownloads')).getDirectoryHandle('22')
    const file = await folder.getFileHandle(found)
    const writer = await file.createWritable()
    await writer.write(new Uint8Array((await file.getFile()).size))
    await writer.close()
  }, name)
}

it('brings three sections whole over a line that breaks, also when the app is closed on the way, and plays them without one', async () => {
  const line = await openLine(await serviceAddress())
  await askDev(await serviceAddress(), 'give', { uid: 1005, lesson: 22 })
  const { page, context, close } = await openAs(1005, downloads, { address: line.address })
  await page.locator('.row').first().waitFor()
  for (const row of [0, 1, 2, 3]) await page.locator('.row').nth(row).getByRole('checkbox').click()
  line.carry(slower)
  await page.getByRole('button', { name: '添加下载（4）' }).click()
  await page.getByText(/下载中 [1-9]/).waitFor()

  line.carry(0)
  await context.setOffline(true)
  await page.getByText('当前无网络，请检查网络设置').waitFor()
  expect((await stateOf(page)).slice(1, 4)).toEqual(['排队中', '排队中', '排队中'])
  line.carry(slow)
  await context.setOffline(false)
  await expect.poll(async () => (await stateOf(page))[0]).toBe('已下载')
  line.carry(slower)

  const second = await openApp(`/#${downloads}`, { address: line.address, context })
  await second.page.getByText('下载中').waitFor()
  await second.page.locator('.row').nth(3).getByRole('button', { name: '取消' }).click()
  await page.close()
  line.carry(slow)
  await expect.poll(() => stateOf(second.page)).toEqual(['已下载', '已下载', '已下载', '未下载', '未下载', '未下载', '未下载'])
  expect(await filesOf(second.page)).toEqual(['22_2201.mp4', '22_2202.mp4', '22_2203.mp4'])

  line.carry(Infinity)
  await context.setOffline(true)
  const play = (row: number) => second.page.locator('.row').nth(row).getByRole('button', { name: '播放' }).click()
  const place = () => second.page.locator('video').evaluateAll((videos: HTMLVideoElement[]) => videos[0]?.currentTime ?? 0)
  await play(1)
  await expect.poll(place).toBeGreaterThan(0.5)
  await second.page.goBack()
  await context.setOffline(false)

  await damage(second.page, '22_2201.mp4')
  await play(0)
  await expect.poll(async () => {
    // Gone already where the line comes back only now.
    await second.page.getByRole('button', { name: '重试' }).evaluateAll((found: HTMLElement[]) => found.forEach((button) => button.click()))
    return place()
  }).toBeGreaterThan(0.5)
  await second.page.goBack()
  expect((await stateOf(second.page))[0]).toBe('失败 · 重试')
  await close()
})

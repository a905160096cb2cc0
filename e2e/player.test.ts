/*
 * Plays films in the page and checks where they stand, how they fill the window and when their
 * buttons show. Address and time are read from the video element itself and mostly polled, because
 * playback and the app's response to it take time. The tests sign in as the same person, so what
 * one has watched may show in the history that another sees.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { openAs, showFilmButtons } from './app'

const video = (page: Page) => page.locator('[data-page="pages/lesson/detail"] video')

function place(page: Page): Promise<{ address: string; seconds: number }> {
  return video(page).evaluate((element: HTMLVideoElement) => ({ address: element.currentSrc, seconds: element.currentTime }))
}

/** Turns the phone. What fills a window keeps it from being resized in the usual way. */
async function turn(page: Page, width: number, height: number): Promise<void> {
  const screen = await page.context().newCDPSession(page)
  await screen.send('Emulation.setDeviceMetricsOverride', { width, height, deviceScaleFactor: 1, mobile: false })
}

it('plays the next section in the same element, over the whole window, and goes on there on another device', async () => {
  const phone = await openAs(1002, '/pages/lesson/detail?id=21')
  const { page } = phone
  await page.getByRole('button', { name: '播放', exact: true }).click()
  await expect.poll(async () => (await place(page)).seconds).toBeGreaterThan(0.5)
  const first = await place(page)
  // The mark stays on this one element. Read back as '' once the address has changed, it proves
  // that the next section plays in the same element; a new one would give null.
  await video(page).evaluate((element) => element.setAttribute('data-first', ''))

  await showFilmButtons(page)
  await page.getByRole('button', { name: '全屏', exact: true }).click()
  await turn(page, 812, 375)
  await expect.poll(() => video(page).boundingBox()).toEqual({ x: 0, y: 0, width: 812, height: 375 })
  expect(await page.getByText('请竖屏使用').count()).toBe(0)
  await showFilmButtons(page)
  await page.getByRole('button', { name: '选集' }).click()
  await page.getByRole('option').nth(1).click()
  await expect.poll(async () => (await place(page)).address).not.toBe(first.address)
  expect(await video(page).getAttribute('data-first')).toBe('')

  await page.goBack()
  await turn(page, 375, 812)
  await expect.poll(async () => (await video(page).boundingBox())?.width).toBe(375)
  await showFilmButtons(page)
  await page.getByLabel('播放进度').fill('8')
  // Above 8 and not 8 itself, so the film must have run on from the chosen place.
  await expect.poll(async () => (await place(page)).seconds).toBeGreaterThan(8)
  await page.getByRole('button', { name: '返回' }).first().click()
  await page.getByRole('button', { name: '播放', exact: true }).waitFor()
  await phone.close()

  // The same person in a newly opened app, so the place found below must have come by way of the
  // service.
  const other = await openAs(1002, '/pages/mine/history')
  const watched = other.page.getByRole('button', { name: /看到第/ })
  await watched.first().click()
  await expect.poll(async () => (await place(other.page)).seconds).toBeGreaterThan(7.9)
  await other.page.goBack()
  // Cuts the text at the first time: a text like "看到第2节 3:05" would keep "看到第2节 ", and the s flag
  // takes the lines after it along. Watching changes the time, while the rest still names the
  // entry when it has moved to the top.
  const earlier = (await watched.nth(1).innerText()).replace(/\d+:\d+.*/s, '')
  await watched.nth(1).click()
  await expect.poll(async () => (await place(other.page)).seconds).toBeGreaterThan(2)
  await other.page.goBack()
  await expect.poll(() => watched.first().innerText()).toContain(earlier)
  await other.close()
})

it('leads on in a course on the page that one film has, from where one way back leads out', async () => {
  const { page, close } = await openAs(1002, '/pages/lesson/player?id=21&sectionid=2101')
  const address = () => page.locator('video').evaluate((element: HTMLVideoElement) => element.currentSrc)
  await expect.poll(address).not.toBe('')
  const first = await address()
  await page.getByRole('button', { name: /^重炮/ }).click()
  // An empty address means that the next film has no source yet, so it doesn't count as a change.
  await expect.poll(async () => [first, ''].includes(await address())).toBe(false)
  await page.getByRole('heading', { name: /^重炮/ }).waitFor()
  // With 0.3 seconds left the film comes to its end by itself, and the end panel with the next
  // step appears. The duration must be known by then, since a currentTime of NaN throws.
  await page.locator('.begun').evaluate((film: HTMLVideoElement) => void (film.currentTime = film.duration - 0.3))
  await page.locator('.end').getByRole('button', { name: '阅读' }).click()
  await page.getByRole('heading', { name: /^读一读/, level: 2 }).waitFor()
  // Two sections further on, a single press still lands on a tab page and not on the section
  // before.
  await page.getByRole('button', { name: '返回' }).click()
  await page.locator('[data-page^="pages/tabs/"]').waitFor()
  await close()
})

it('shows its buttons for a moment, leaves the board free also while a film is paused, and asks for them by a tap', async () => {
  const { page, close } = await openAs(1002, '/pages/lesson/player?id=21&sectionid=2101')
  const bars = () => page.getByRole('button', { name: '全屏' }).count()
  const isPaused = () => page.locator('video').evaluate((element: HTMLVideoElement) => element.paused)
  await page.getByRole('button', { name: '全屏' }).waitFor()
  await expect.poll(bars).toBe(0)
  // The pause button can be reached while the others are hidden, and pausing doesn't bring them
  // back.
  await page.getByRole('button', { name: '暂停' }).click()
  await expect.poll(isPaused).toBe(true)
  expect(await bars()).toBe(0)
  // Three taps end with the buttons shown, and the single tap at the end of the test counts on
  // that to hide them.
  for (const shown of [1, 0, 1]) {
    await page.locator('.surface').click()
    await expect.poll(bars).toBe(shown)
  }
  // The phone takes the finger for its own.
  await page.getByLabel('播放进度').evaluate((line: HTMLInputElement) => {
    // No pointerup follows, only pointercancel, and the film must still go to second 30.
    line.value = '30'
    for (const name of ['input', 'pointercancel']) line.dispatchEvent(new Event(name))
  })
  await expect.poll(() => page.locator('video').evaluate((element: HTMLVideoElement) => element.currentTime)).toBeCloseTo(30, 0)
  await page.locator('.surface').click()
  await expect.poll(bars).toBe(0)
  expect(await isPaused()).toBe(true)
  await close()
})

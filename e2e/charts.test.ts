/*
 * Tests the sample page of charts under taps, drags and a refused engine, and the sounds it plays.
 * place turns a ply into a point of the plot area, and the page's output element tells what the
 * chart made of it. The charts are canvases, so counting these shows how many exist.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { openApp } from './app'

/** What stands left and right of the chart's plot area, the right one as a part of its width. */
const [left, right] = [36, 0.03]

async function openCharts() {
  const app = await openApp('/#/pages/samples/charts')
  await app.page.locator('#analyseChart canvas').waitFor()
  return app
}

/** The middle of the chart at one ply of so many. */
async function place(page: Page, ply: number, plies: number): Promise<{ x: number; y: number }> {
  const box = await page.locator('#analyseChart').boundingBox()
  if (!box) throw new Error('no chart')
  // Plies count from 0, so 121 of them span 120 steps. In a chart 400 wide the plot takes 400 *
  // 0.97 - 36 = 352, and ply 60 lies at 36 + 176 = 212.
  return { x: box.x + left + ((box.width * (1 - right) - left) * ply) / (plies - 1), y: box.y + box.height / 2 }
}

it('a chart follows a finger and tells where it is', async () => {
  const { page, errors, close } = await openCharts()
  const hit = page.locator('output')
  const from = await place(page, 60, 121)
  await page.touchscreen.tap(from.x, from.y)
  // A tap within the shown line names nothing; the drag that starts at the same point does.
  expect(await hit.innerText()).toBe('')

  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  for (const ply of [70, 95, 119]) {
    const to = await place(page, ply, 121)
    // Ten steps give the chart a run of moves, as a finger would, and not one jump.
    await page.mouse.move(to.x, to.y, { steps: 10 })
    await expect.poll(() => hit.innerText()).toBe(String(ply))
  }
  await page.mouse.up()
  expect(errors).toEqual([])
  await close()
})

it('a tap beyond the shown line names the node of the line that goes on', async () => {
  const { page, close } = await openCharts()
  await page.getByRole('button', { name: '下一分支' }).click()
  // The shown line of this branch ends before ply 80, while the axis still spans 121 plies.
  const { x, y } = await place(page, 80, 121)
  await page.touchscreen.tap(x, y)
  await expect.poll(() => page.locator('output').innerText()).toBe('80:80')
  await close()
})

it('charts come and go with their elements', async () => {
  const { page, close } = await openCharts()
  const canvases = (count: number) => expect.poll(() => page.locator('canvas').count()).toBe(count)
  await canvases(6)
  const fold = page.getByRole('button', { name: '收起／展开' })
  await fold.click()
  // Folding removes the canvas from the document, so hiding it would not be enough.
  await canvases(5)
  await fold.click()
  await canvases(6)
  await page.getByRole('button', { name: '返回' }).click()
  await canvases(0)
  await close()
})

it('a chart asks again for an engine that does not arrive', async () => {
  const { page, context, close } = await openApp('/#/pages/samples/index')
  let refused = 0
  // Refuses two requests and lets the third through. The route must stand before the hash leads to
  // the charts.
  await context.route('**/static/libs/chart-engine.js*', (route) => (++refused > 2 ? route.continue() : route.abort()))
  await page.evaluate(() => (location.hash = '#/pages/samples/charts'))
  await page.locator('#analyseChart canvas').waitFor()
  await close()
})

it('every sound can be played', async () => {
  const { page, errors, close } = await openCharts()
  const files: string[] = []
  page.on('response', (reply) => {
    if (reply.url().endsWith('.mp3')) files.push(`${reply.url().split('/velk-audio/')[1]} ${reply.status()}`)
  })
  const buttons = page.locator('.sound')
  for (const button of await buttons.all()) await button.click()
  // One sound may take several requests, so there can be more answers than buttons.
  await expect.poll(() => files.length).toBeGreaterThanOrEqual(await buttons.count())
  // Browsers may fetch media in ranges, so 206, a part of the file, counts as success just like
  // 200.
  expect(files.filter((file) => !/ 20[06]$/.test(file))).toEqual([])
  expect(errors).toEqual([])
  await close()
})

import { expect, it } from 'vitest'
import { openAs, setHidden } from './app'
import { photograph } from './board'

const learner = 1001
const series = '从开局到残局：一盘棋的完整训练'

it('paints the learn tab from what the device knows, without waiting for anybody', async () => {
  const { page, close } = await openAs(learner, '/pages/tabs/learn')
  await page.getByRole('button', { name: '领取' }).tap()
  await page.getByText(/代金券|已领取|成功/).first().waitFor()
  await page.getByRole('heading', { name: '人气课程' }).waitFor()
  await page.getByRole('button', { name: '换一批' }).waitFor()

  await page.goto(page.url().replace(/#.*/, '&again#/pages/tabs/play'))
  await page.getByRole('tab', { name: '学棋' }).waitFor()
  await page.route(/[?&]do=/, () => {})
  const painted = page.evaluate(async () => {
    const frame = () => new Promise(requestAnimationFrame)
    const screen = () => document.querySelector('[data-page*="tabs/learn"]')
    while (!screen()) await frame()
    return screen()?.textContent
  })
  await page.getByRole('tab', { name: '学棋' }).tap()
  for (const text of ['人气课程', '换一批', '全部分类']) expect(await painted).toContain(text)
  await close()
})

it('finds courses by words, kinds and levels', async () => {
  const { page, close } = await openAs(learner, '/pages/lesson/list')
  const field = page.getByPlaceholder('搜索课程/老师')
  const first = page.getByText('1', { exact: true })
  await page.getByRole('button', { name: '系列主页' }).waitFor()
  expect(await first.count()).toBe(0)
  await page.getByRole('button', { name: series }).tap()
  await first.waitFor()

  await field.fill(' VIP ')
  await page.getByRole('button', { name: '搜索', exact: true }).tap()
  await page.getByText('课程VIP（功能）').waitFor()
  await page.getByText('没有找到相关课程').waitFor()
  await field.tap()
  await page.getByRole('button', { name: 'VIP', exact: true }).waitFor()
  await page.goBack()
  await page.getByText('最近搜索').waitFor({ state: 'detached' })
  await field.fill('')
  await page.getByRole('button', { name: '搜索', exact: true }).tap()

  await page.getByRole('button', { name: '全部类型' }).tap()
  await page.getByRole('button', { name: '象棋残局' }).tap()
  await page.getByRole('button', { name: '炮兵残局' }).tap()
  await page.getByText('炮仕残局三讲').waitFor()
  await page.getByText('三招学会杀棋').waitFor({ state: 'detached' })
  await close()
})

it('recommends by what its user likes to learn', async () => {
  const { page, close } = await openAs(learner, '/pages/lesson/choose')
  const done = page.getByRole('button', { name: '选好了' })
  await page.getByRole('button', { name: '初级' }).tap()
  await page.getByRole('button', { name: '高级' }).tap()
  await page.getByText('1/6 已选择 1 个课程标签').waitFor()
  // A look at another app: the list comes anew, the choice stays.
  const again = page.waitForResponse(/do=chooselesson/)
  for (const hidden of [true, false]) await setHidden(page, hidden)
  await again
  await page.getByText('1/6 已选择 1 个课程标签').waitFor()
  await done.tap()
  await page.getByText('已为你定制专属课程').waitFor()
  await page.getByRole('tab', { name: '学棋' }).tap()
  await page.getByRole('tab', { name: '为你推荐' }).tap()
  await page.getByText('换一批').waitFor()
  await close()
})

it('finds the courses about the position in a photo, and says when there is none', async () => {
  const { page, errors, close } = await openAs(learner, '/pages/lesson/list')
  const board = await page.context().newPage()
  await board.setViewportSize({ width: 750, height: 1200 })
  async function show(fen: string) {
    await board.bringToFront()
    await board.goto(`${page.url().replace(/#.*/, '&board')}#/pages/practice/tree?cateType=all&fen=${encodeURIComponent(fen)}`)
    const photo = await photograph(board, 80)
    await page.bringToFront()
    await page.getByRole('button', { name: '拍照识课' }).tap()
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByRole('button', { name: '从相册选择' }).tap()])
    await chooser.setFiles({ name: 'board.jpg', mimeType: 'image/jpeg', buffer: photo })
  }

  await show('3ak4/4a4/4b4/9/9/9/9/4B4/4A4/3AK2R1 w')
  await page.getByText('残局：车双士单象对双士单象').waitFor()
  await page.getByText('还没有课程讲到这个局面').waitFor()
  await page.getByRole('button', { name: '去复盘这个局面' }).waitFor()

  await show('rnbakabnr/9/1c2c4/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w')
  await page.getByText('识别为：中炮对顺炮 · 开局').waitFor()
  await page.getByRole('button', { name: '有 1 门课在讲这个局面' }).tap()
  await page.getByRole('button', { name: '[林知远]顺炮：针锋相对' }).tap()
  await page.getByRole('button', { name: '直车对横车' }).tap()
  await page.locator('[data-page="pages/lesson/detail"]').getByText('直车对横车').first().waitFor()
  expect(errors).toEqual([])
  await close()
})

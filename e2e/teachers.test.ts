/*
 * Follows a learner from his favourite courses to a teacher's page and back, and checks that
 * hearts for teachers and for courses stay apart. The hearts for two courses are set directly at
 * the service before the app opens, so that its list has them from the start.
 */
import { expect, it } from 'vitest'
import { Client } from '../service/testing/client'
import { openAs, serviceAddress } from './app'
import { top } from './board'

it('shows who teaches, and keeps his heart apart from that of the course with his number', async () => {
  const learner = new Client(await serviceAddress())
  await learner.enterAs(1002)
  for (const id of [25, 22]) await learner.request('ws.wsHandler.updateCollect', { type: 'lesson', id })
  learner.close()

  const { page, errors, close } = await openAs(1002, '/pages/mine/favorites?type=lesson')
  const shown = page.locator(top)
  await shown.getByText('顺炮：针锋相对').waitFor()
  await shown.getByText('基本杀法精讲').tap()
  await page.locator('[data-page="pages/lesson/detail"]').getByRole('button', { name: '苏晓棠' }).tap()
  await shown.getByText('苏晓棠讲师主页').waitFor()
  await shown.getByRole('heading', { name: '其他课程' }).waitFor()
  await shown.getByRole('tab', { name: /学员评价\(\d+\)/ }).tap()
  await shown.getByText('课程：《中局战术：一步两用》').first().waitFor()
  await shown.getByRole('tab', { name: '讲师介绍' }).tap()
  await shown.getByText('少年宫象棋教练').waitFor()
  // If a course's heart counted for the teacher, the first button would already read 取消收藏. The
  // exact name matters, as 收藏 is also part of that.
  for (const [name, done] of [['收藏', '收藏成功'], ['取消收藏', '取消收藏']] as const) {
    await shown.getByRole('button', { name, exact: true }).tap()
    await page.getByText(done).waitFor()
  }
  await page.goBack()
  // The page has to be gone before the next step back.
  await page.locator('[data-page="pages/lesson/teacher-detail"]').waitFor({ state: 'detached' })
  await page.goBack()
  await page.locator('[data-page="pages/lesson/detail"]').waitFor({ state: 'detached' })
  // Taking the teacher's heart away has left the course in the list.
  await shown.getByText('顺炮：针锋相对').waitFor()
  expect(errors).toEqual([])
  await close()
})

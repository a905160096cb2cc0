/*
 * Checks what learners write about a course: a rating that its teacher answers, and a comment with
 * a picture. Both tests let the first attempt to send fail and expect the input to be kept, so
 * that a second attempt succeeds without typing again. The first failure is made in the browser,
 * the second at the service. The rating passes between two apps, one of the learner 1001 and one
 * of the teacher 1005, through the service they share.
 */
import { expect, it } from 'vitest'
import { askDev, openAs, serviceAddress } from './app'

/** One of those that 1001 has bought; 1005 teaches it. */
const course = { id: 24, name: '中炮对屏风马' }
/**
 * Handed to the file chooser from memory, so that the test needs no picture on disk.
 */
const pixel = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')

it('rates a course from the list of those that one has bought, and hears what its teacher says to it', async () => {
  const learner = await openAs(1001, '/pages/lesson/my-lesson')
  const { page } = learner
  await page.getByRole('tab', { name: /已购课程/ }).tap()
  // A locator searches anew at every use, so this one also finds the row after the list was left
  // and shown again.
  const row = page.getByRole('article').filter({ hasText: course.name })
  await row.getByRole('button', { name: '去评价' }).tap()
  await page.getByRole('radio', { name: /^4星/ }).tap()
  await page.getByPlaceholder('说点什么吧').fill('次序讲得明白')
  // Only the first submission is lost; the second passes through to the service.
  await page.route(/do=evaluate&op=submit/, (route) => route.abort(), { times: 1 })
  const submit = async () => {
    await page.getByRole('button', { name: '提交评价' }).tap()
    await page.getByRole('dialog').getByRole('button', { name: '提交' }).tap()
  }
  await submit()
  await page.getByText(/超时|网络/).first().waitFor()
  expect(await page.getByPlaceholder('说点什么吧').inputValue()).toBe('次序讲得明白')
  await submit()
  await page.getByText('评价成功').waitFor()
  await row.waitFor()
  // count does not wait, and an empty page would also give 0. That is why the row itself is
  // awaited first.
  expect(await row.getByRole('button', { name: '去评价' }).count()).toBe(0)

  const teacher = await openAs(1005, `/pages/lesson/detail?id=${course.id}`)
  await teacher.page.getByRole('tab', { name: /评价/ }).tap()
  const evaluation = teacher.page.getByRole('article').filter({ hasText: '次序讲得明白' })
  await evaluation.getByRole('button', { name: '回复此评价' }).tap()
  await teacher.page.getByPlaceholder('请输入您的回复…').fill('下一课见')
  await teacher.page.getByRole('dialog').getByRole('button', { name: '提交' }).tap()
  await evaluation.getByText('讲师回复: 下一课见').waitFor()
  await Promise.all([learner.close(), teacher.close()])
})

it('keeps a comment that was refused in its field, with its picture', async () => {
  const app = await openAs(1001, `/pages/lesson/detail?id=${course.id}`)
  const { page } = app
  await page.getByRole('tab', { name: /讨论/ }).tap()
  const field = page.getByPlaceholder('快来参与课程讨论吧')
  await field.fill('我的摆法')
  // Listening begins before the taps that open the chooser, or its event would be lost. It is
  // awaited only after them.
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '更多' }).last().tap()
  await page.getByRole('button', { name: '照片' }).tap()
  await (await choosing).setFiles({ name: 'board.gif', mimeType: 'image/gif', buffer: pixel })
  await page.getByAltText('待发送的图片').waitFor()
  await askDev(await serviceAddress(), 'fail', { op: 'comment/postComment', errno: 40000, message: '图片未通过审核' })
  await page.getByRole('button', { name: '发送', exact: true }).tap()
  await page.getByText('图片未通过审核').waitFor()
  // The text and the picture are both still there, so the next press sends them without choosing
  // again.
  expect([await field.inputValue(), await page.getByAltText('待发送的图片').count()]).toEqual(['我的摆法', 1])
  await page.getByRole('button', { name: '发送', exact: true }).tap()
  await page.getByRole('article').filter({ hasText: '我的摆法' }).getByRole('button', { name: '查看图片' }).waitFor()
  // Only a comment that has gone out empties the field.
  expect(await field.inputValue()).toBe('')
  await app.close()
})

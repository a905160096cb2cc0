/*
 * Runs feedback and reports through a client's requests. Each test starts a service of its own, so
 * the clock moved in the first can't disturb the second. The first test also runs into both limits
 * on feedback, the one for an hour and the one for a day.
 */
import { expect, it, onTestFinished } from 'vitest'
import { errnoBusy } from '@/core/protocol/errno'
import type { FeedbackRecord, ReportRecord } from '@/core/protocol/reports'
import { startService } from '../testing/start'

it('keeps what people write, shows them the answer, and refuses what is no picture', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  await client.enterAs(1002)
  const send = (content: string, images: object[] = [], attempt = '') => client.request('ws.wsHandler.feedback', { category: 'suggest', content, images, contact: '', attempt })
  const list = () => client.request<FeedbackRecord[]>('ws.wsHandler.getFeedback', { page: 1, psize: 20 })
  expect(await list()).toEqual({ errno: 1, message: '', data: [] })
  const picture = { content: 'data:image/gif;base64,R0lGODlhAQABAIAAAP///wAAACH5BAEAAAAALAAAAAABAAEAAAICRAEAOw==' }
  // The first answer may be lost.
  for (const _time of [1, 2]) expect(await send('字再大些', [picture], 'a')).toMatchObject({ errno: 0 })
  expect(await send('图', [{ content: 'data:image/png;base64,PHN2Zz4=' }])).toMatchObject({ errno: 40000 })
  await client.fetch('/dev/give', { uid: 1002, feedbackReply: '好的' })
  // Exactly one row: the repeat with attempt 'a' added none, and neither did the refused picture.
  expect((await list()).data).toEqual([{ content: '字再大些', addtime: expect.any(Number), reply: '好的' }])
  // The hour's limit counts requests, also the repeated and the refused one. Three are spent,
  // seven more make ten, and the eleventh is answered with `errnoBusy`.
  for (let sent = 3; sent < 10; sent++) await send('再说一次')
  expect(await send('又来')).toMatchObject({ errno: errnoBusy })
  const hour = 3_600_000
  // Both hours lie in one day.
  await client.nextDay()
  // Ten in each of two hours make 20, the most for a day, without passing the limit of either
  // hour.
  for (let hours = 0; hours < 2; hours++) {
    await client.fetch('/dev/clock', { ms: hour })
    for (let sent = 0; sent < 10; sent++) await send('再说一次')
  }
  // A third hour has requests left, so what refuses the next one is the day's limit.
  await client.fetch('/dev/clock', { ms: hour })
  expect(await send('又来')).toMatchObject({ errno: 40000, message: '今天收到了您很多反馈，请明天再来' })
})

it('tells what became of a report', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  await client.enterAs(1001)
  const { data } = await client.request<ReportRecord[]>('ws.wsHandler.getReports', { type: 1, page: 1, psize: 20 })
  expect(data.map(({ status, category }) => [status, category])).toEqual([[0, 'nickname'], [3, 'duan'], [1, 'cheat']])
  expect(data[2]).toMatchObject({ nickname: expect.any(String), remark: '经核查属实，已处理。', managetime: expect.any(Number) })
  expect(await client.request('ws.wsHandler.getReports', { type: 1, page: 2, psize: 20 })).toMatchObject({ errno: 1 })
})

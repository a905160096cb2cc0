/*
 * Runs UsageTracker with a mocked request and the stored queue. A new tracker stands for a later
 * run, because it reads the queue from storage again. The cases cover the body's form for both
 * kinds of address, the order and limit of the queue, and a tracker without an address.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { HttpOptions } from '@/kit/http'
import { removeItem, writeItem } from '@/kit/storage'
import { UsageTracker } from './usage-tracker'

const request = vi.fn<(url: string, options: HttpOptions) => Promise<unknown>>()
const tracker = (url = '/track') => new UsageTracker({ url, now: () => 5, request })
const bodies = () => request.mock.calls.map(([, options]) => JSON.parse(options.body ?? ''))
const offline = () => request.mockRejectedValue(new Error('offline'))

beforeEach(() => {
  removeItem('__velk_track_queue')
  // Even status 500 counts as delivered; only a rejected request makes an event wait.
  request.mockReset().mockResolvedValue({ status: 500 })
})

it('sends one flat record of texts', async () => {
  const own = tracker()
  own.setBaseFields({ uid: 7, rt: 'web', ver: '1' })
  own.setBaseFields({ ver: '', pf: null })
  // The event's own uid 8 wins over the base uid 7, for this event only.
  await own.track('pay_fail', { code: 0, msg: '长'.repeat(3000), pay: null, uid: 8 })
  await own.track('app_launch')
  expect(bodies()).toEqual([
    { event: 'pay_fail', ts: 5, uid: '8', rt: 'web', code: '0', msg: '长'.repeat(2000) },
    { event: 'app_launch', ts: 5, uid: '7', rt: 'web' },
  ])
})

it('speaks the form of a log store', async () => {
  await tracker('https://log/logstores/app/track?v=1').track('pay_fail', { msg: '棋' })
  const [, options] = request.mock.calls[0] ?? []
  expect(JSON.parse(options?.body ?? '')).toEqual({ __logs__: [{ event: 'pay_fail', ts: '5', msg: '棋' }], __source__: 'velk-unknown' })
  // The size is in bytes: '棋' has length 1 but takes three bytes in UTF-8.
  expect(options?.headers?.['x-log-bodyrawsize']).toBe(String(Buffer.byteLength(options?.body ?? '')))
})

it('keeps the newest 200 that could not be sent, and sends them in their order in a later run', async () => {
  offline()
  const first = tracker()
  for (let n = 0; n < 202; n++) await first.track('game_settle', { n })
  // Events 2 to 201 wait. Two deliveries remove 2 and 3, then 4 is tried, fails and stays at the
  // head.
  request.mockReset().mockResolvedValueOnce(1).mockResolvedValueOnce(1).mockRejectedValue(new Error('offline'))
  await tracker().flush()
  expect(bodies().map(({ n }) => n)).toEqual(['2', '3', '4'])
  request.mockReset().mockResolvedValue(1)
  await tracker().track('app_launch')
  expect(bodies().map(({ n }) => n).slice(0, 3)).toEqual([undefined, '4', '5'])
  // One request for app_launch and 198 for the events 4 to 201.
  expect(request).toHaveBeenCalledTimes(199)
})

it('loses nothing when the queue overflows during a flush', async () => {
  offline()
  const own = tracker()
  for (let n = 0; n < 200; n++) await own.track('game_settle', { n })
  let deliver = (_value: unknown) => {}
  request.mockReset().mockReturnValueOnce(new Promise((resolve) => (deliver = resolve))).mockRejectedValueOnce(new Error('offline'))
  request.mockResolvedValue(1)
  const flushed = own.flush()
  // While 0 is under way, 200 enters the full queue and pushes 0 out. The flush must then leave 1
  // alone when 0 is delivered.
  await own.track('game_settle', { n: 200 })
  deliver(1)
  await flushed
  expect(bodies().map(({ n }) => n).slice(0, 4)).toEqual(['0', '200', '1', '2'])
})

it('does nothing without an address, and drops what waits', async () => {
  // Reading filters out 'broken', and the flush without an address discards the other entry, so
  // the last tracker finds nothing to send.
  writeItem('__velk_track_queue', [{ body: { event: 'x' } }, 'broken'])
  const own = tracker(' ')
  await own.track('app_launch')
  await own.flush()
  await tracker().flush()
  expect(request).not.toHaveBeenCalled()
})

/*
 * Takes one LineWatch through losses and recoveries on a clock moved by hand. The fake service
 * answers what `there` holds and notes the second of each question in `asked`, so every wait shows
 * as a number. Patience, delay and the lost state carry over from step to step, so the order of
 * the steps matters.
 */
import { expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { subscribeLineBack } from '@/utils/line-back'
import { LineWatch } from './line-watch'

it('asks after a call without an answer until the service is there, and less often what fails each time', async () => {
  const clock = new ManualClock()
  const start = clock.now()
  const asked: number[] = []
  let there = false
  let tell: (network: { online: boolean }) => void = () => undefined
  const isThere = async () => {
    asked.push((clock.now() - start) / 1000)
    return there
  }
  const onSilence = vi.fn()
  const watch = new LineWatch({ clock, isThere, onNetwork: (handler) => void (tell = handler), onSilence })
  const back = vi.fn()
  subscribeLineBack(back)
  const lose = () => watch.watch(Promise.reject(new Error('request timeout'))).catch(() => undefined)

  await watch.watch(Promise.resolve())
  await clock.advance(10_000)
  expect(asked.splice(0)).toEqual([])
  await lose()
  // Ignored, as the line is already lost. The first question comes at 11, and each failure doubles
  // the delay to 2 and then 4 s: 13 and 17.
  await lose()
  await clock.advance(5000)
  there = true
  await clock.advance(5000)
  expect([asked.splice(0), back.mock.calls.length]).toEqual([[11, 13, 17], 1])
  // Each loss follows a recovery by less than a minute, so the patience keeps doubling: lost at
  // 20, 30 and 40, asked 1, 2 and 4 s later.
  for (let time = 0; time < 3; time++) {
    await lose()
    await clock.advance(10_000)
  }
  expect([asked.splice(0), back.mock.calls.length]).toEqual([[21, 32, 44], 4])

  tell({ online: false })
  // Replaces the 5 s timer of going offline with one of 400 ms.
  tell({ online: true })
  await clock.advance(400)
  expect([asked.splice(0), back.mock.calls.length]).toEqual([[50.4], 5])

  // Some calls take long; in a tunnel nothing else is answered either.
  void watch.watch(new Promise(() => {}))
  await clock.advance(3000)
  expect([asked.splice(0), onSilence.mock.lastCall, back.mock.calls.length]).toEqual([[53.4], [false], 5])
  there = false
  void watch.watch(new Promise(() => {}))
  await clock.advance(3000)
  expect([asked.splice(0), onSilence.mock.lastCall]).toEqual([[56.4], [true]])
  await clock.advance(3000)
  there = true
  await clock.advance(4000)
  expect([asked.splice(0), onSilence.mock.lastCall, back.mock.calls.length]).toEqual([[57.4, 59.4, 63.4], [false], 6])

  // The next tunnel may be a short one.
  there = false
  // The recovery reset the delay, so the second question follows the first by 2 s again.
  void watch.watch(new Promise(() => {}))
  await clock.advance(6000)
  expect(asked).toEqual([66.4, 67.4, 69.4])
})

/*
 * Checks `ServiceClock` on faked system timers, moved both by `advance` and by time passing.
 */
import { expect, it, vi } from 'vitest'
import { ServiceClock } from './clock'

it('moves on and runs what falls due, in order', async () => {
  // `setImmediate` stays real, because `advance` waits for it after each entry and would hang on a
  // fake one.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
  const clock = new ServiceClock()
  const start = clock.now()
  const ran: [name: string, at: number][] = []
  const note = (name: string) => () => void ran.push([name, clock.now() - start])
  clock.after(30_000, note('late'))
  clock.after(10_000, () => {
    note('early')()
    clock.after(5_000, note('next'))
  })
  clock.after(1_000, note('never'))()
  const month = 30 * 86_400_000
  // 2,592,000,000 ms is more than one timer can hold, so `arm` has to wait in two parts.
  clock.after(month, note('month'))

  vi.advanceTimersByTime(9_000)
  // Ends at 20,000, so 'next', set only while 'early' runs, falls due within the same call.
  await clock.advance(11_000)
  expect(ran).toEqual([['early', 10_000], ['next', 15_000]])
  vi.advanceTimersByTime(10_000)
  expect(ran.at(-1)).toEqual(['late', 30_000])
  vi.advanceTimersByTime(month)
  expect(ran.at(-1)).toEqual(['month', month])
  // Somebody sets the system's clock back.
  const [now, date] = [clock.now(), clock.date()]
  vi.setSystemTime(Date.now() - month)
  expect([clock.now() - now, clock.date() - date]).toEqual([0, -month])
  clock.stop()
  vi.useRealTimers()
})

/*
 * Checks both limits of a shared count, and that it starts anew after its period.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { SharedTally } from './shared-tally'

it('lets new accounts take nothing from older ones, and all together not everything', async () => {
  const clock = new ManualClock()
  const tally = new SharedTally(clock, 1000)
  const take = (account: number, times: number) => Array.from({ length: times }, () => tally.take('x', account, { older: 5, all: 12 })).filter(Boolean).length
  // 31 sees the 4 of 30 and gets one more; 32 sees 5.
  expect([take(30, 4), take(31, 4), take(32, 4)]).toEqual([4, 1, 0])
  // Younger ones don't count against 7, but the total does against 6: 5 + 5 + 2 = 12.
  expect([take(7, 6), take(6, 6), take(5, 6)]).toEqual([5, 2, 0])
  await clock.advance(1000)
  expect(take(32, 6)).toBe(5)
})

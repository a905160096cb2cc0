/*
 * Drives the gate with a hand-moved clock and checks which taps get a report number.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { createTapBlockGate, type TapBlock } from './tap-block'

it('reports who taps on and on out of turn, and no flood', async () => {
  const clock = new ManualClock()
  const gate = createTapBlockGate(clock)
  const hits = async (why: TapBlock, ...waits: number[]) => {
    const reported: (number | undefined)[] = []
    for (const ms of waits) {
      await clock.advance(ms)
      reported.push(gate.hit(why)?.n)
    }
    return reported
  }
  // The taps fall at 0, 1000, 6500 and 6500 ms. At 6500 the first is too old, so the fourth tap
  // makes three.
  expect(await hits('not_my_turn', 0, 1000, 5500, 0)).toEqual([undefined, undefined, undefined, 1])
  // Reports 2 and 3 pass at once; the next waits until 10 seconds after the third.
  expect(await hits('pending', 0, 0, 0, 9000, 1000)).toEqual([2, 3, undefined, undefined, 4])
})

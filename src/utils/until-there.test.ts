/*
 * Drives untilThere with a manual clock and a loader that fails a set number of times, while
 * counters record loads, trouble calls and open listeners. The waits are 250, 1000 and then 4000
 * ms, so the time advanced decides how many loads a case sees.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { untilThere } from './until-there'

/** `failures` loads fail before one succeeds. */
function start(failures: number) {
  const clock = new ManualClock()
  const state = { loads: 0, told: 0, listening: 0 }
  const unwanted = new AbortController()
  let tellBack = () => {}
  const load = async () => {
    // The count rises after the comparison: with 2 failures, loads 1 and 2 throw and load 3
    // succeeds.
    if (state.loads++ < failures) throw new Error('no engine')
    return 'engine'
  }
  const loaded = untilThere(load, {
    clock,
    unwanted: unwanted.signal,
    onTrouble: () => void state.told++,
    onLineBack(handler) {
      tellBack = handler
      state.listening++
      return () => void state.listening--
    },
  })
  return { clock, state, loaded, unwanted, tellBack: () => tellBack() }
}

it('tries again soon, and says so only when that was in vain', async () => {
  const lucky = start(2)
  await lucky.clock.advance(1250)
  expect([await lucky.loaded, lucky.state.loads, lucky.state.told, lucky.clock.pending]).toEqual(['engine', 3, 0, 0])

  const { clock, state, loaded } = start(5)
  await clock.advance(1250)
  expect([state.loads, state.told]).toEqual([3, 1])
  // Failures 3, 4 and 5 are each followed by 4000 ms, which leads to load 6.
  await clock.advance(12_000)
  expect([await loaded, state.loads, state.told, state.listening]).toEqual(['engine', 6, 1, 0])
})

it('waits no longer than until the line is back', async () => {
  const { clock, state, loaded, tellBack } = start(3)
  await clock.advance(2000)
  expect(state.loads).toBe(3)
  tellBack()
  expect([await loaded, clock.pending]).toEqual(['engine', 0])
})

it('ends when nobody wants it any more', async () => {
  const { clock, state, loaded, unwanted } = start(Infinity)
  // Loads run at 0 and 250 ms, so the abort falls into the 1000 ms wait.
  await clock.advance(300)
  unwanted.abort()
  await clock.advance(60_000)
  expect([await loaded, state.loads, state.told, clock.pending]).toEqual([null, 2, 0, 0])
})

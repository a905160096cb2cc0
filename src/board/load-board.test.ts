/*
 * Drives the retry loop with a manual clock and a fake network, counting loads, reports of trouble
 * and open listeners, so that waits of seconds pass at once and leftover timers or handlers show
 * up.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { loadUntilThere } from './load-board'

/** `failures` loads fail before one succeeds. */
function start(failures: number) {
  const clock = new ManualClock()
  const state = { loads: 0, told: 0, wanted: true, listening: 0 }
  let network: (state: { online: boolean }) => void = () => {}
  const load = async () => {
    if (state.loads++ < failures) throw new Error('no engine')
    return 'engine'
  }
  const loaded = loadUntilThere(load, {
    clock,
    isWanted: () => state.wanted,
    onTrouble: () => void state.told++,
    onNetwork(handler) {
      network = handler
      state.listening++
      return () => void state.listening--
    },
  })
  return { clock, state, loaded, network: (online: boolean) => network({ online }) }
}

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => undefined))
afterEach(() => vi.restoreAllMocks())

it('tries again soon, and says so only when that was in vain', async () => {
  const lucky = start(2)
  // Loads run at 0, 250 and 1250 ms; the third succeeds, so nobody is told.
  await lucky.clock.advance(1250)
  expect([await lucky.loaded, lucky.state.loads, lucky.state.told, lucky.clock.pending]).toEqual(['engine', 3, 0, 0])

  const { clock, state, loaded } = start(5)
  await clock.advance(1250)
  expect([state.loads, state.told]).toEqual([3, 1])
  // After the third failure each rest lasts 5000 ms: loads at 6250, 11250 and 16250, the last
  // being the sixth.
  await clock.advance(15_000)
  expect([await loaded, state.loads, state.told, state.listening]).toEqual(['engine', 6, 1, 0])
})

it('waits no longer than until the network is back', async () => {
  const { clock, state, loaded, network } = start(3)
  await clock.advance(2000)
  network(false)
  await clock.advance(0)
  expect(state.loads).toBe(3)
  network(true)
  // The next load was due at 6250 ms. Going online starts it at once and must also cancel that
  // timer.
  expect([await loaded, clock.pending]).toEqual(['engine', 0])
})

it('ends with its board', async () => {
  const { clock, state, loaded } = start(Infinity)
  await clock.advance(300)
  state.wanted = false
  await clock.advance(60_000)
  // The wait that began at 250 ms still runs out at 1250, and only then does the loop see that it
  // isn't wanted.
  expect([await loaded, state.loads, state.told, clock.pending]).toEqual([null, 2, 0, 0])
})

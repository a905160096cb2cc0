/*
 * Runs the enter step and the line refetch on scripted replies and a hand-driven clock, so neither
 * needs a server. The stored user is written anew before each test, because the enter cases remove
 * it at their end.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { errnoFailed, errnoLoginGone, errnoRefused } from '@/core/protocol/errno'
import { writeStoredUserinfo } from '@/utils/session'
import { createEnterStep } from './enter-step'
import { createLineRefetch } from './line-refetch'

const clock = new ManualClock()
const reply = (errno: number) => ({ errno, message: '', data: null })

beforeEach(() => writeStoredUserinfo({ uid: 7, originuid: 't', usertype: 'yk', userexpire: 1 }))

// Columns: name, errnos for successive enters, errnos for initialize, expected result, and how
// often the login is reported gone. In the second row the first enter is refused, initialize
// answers 0, and the next enter's 0 gives true.
it.each([
  ['entered', [0], [], true, 0],
  ['entered after initializing', [errnoRefused, 0], [0], true, 0],
  ['refused', [errnoRefused], [errnoRefused], false, 0],
  ['a login that is gone', [errnoLoginGone], [], false, 1],
  ['a server in trouble', [errnoRefused], [errnoFailed], null, 0],
])('tells %s', async (_name, enters, initializes, expected, gone) => {
  const enterByStoredUser = vi.fn(async () => reply(enters.shift() ?? -1))
  const send = vi.fn(async () => reply(initializes.shift() ?? -1))
  const onLoginGone = vi.fn()
  const getTenant = () => ({ uniacid: 23, platform: 'APP' })
  const enter = createEnterStep({ clock, client: { send }, enterByStoredUser, getTenant, onLoginGone })
  expect(await enter()).toBe(expected)
  // Empty queues prove that the step asked for each planned reply and didn't stop early.
  expect([enters, initializes, onLoginGone.mock.calls.length]).toEqual([[], [], gone])
  writeStoredUserinfo(null)
  expect(await enter()).toBe(false)
})

it('fetches missing lines once at a time, and rests after a failure', async () => {
  let deliver = (_lines: { host: string; port: number }[]) => {}
  const fetchWsLines = vi.fn(() => new Promise<{ host: string; port: number }[]>((resolve) => (deliver = resolve)))
  const refetch = createLineRefetch({ clock, fetchWsLines, getUid: () => 1 })
  const both = Promise.all([refetch(), refetch()])
  // The fetch is still unanswered here, yet both callers get false from a single request.
  await clock.advance(1200)
  expect([await both, await refetch(), fetchWsLines.mock.calls.length]).toEqual([[false, false], false, 1])
  await clock.advance(3000)
  const later = refetch()
  // `deliver` is replaced when a fetch starts, so the new one must be under way before lines are
  // handed over.
  await clock.advance(0)
  deliver([{ host: 'a', port: 1 }])
  expect(await later).toBe(true)
})

/*
 * Drives session ends on a hand-moved clock, with the stored login real and toast, relaunch and
 * logout replaced by spies. The clock is shared by both tests and only moves forward, while
 * storage and spies are reset before each.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { readStoredUserinfo, writeStoredUserinfo } from '@/utils/session'
import { SessionExpiry } from './session-expiry'

const clock = new ManualClock()
const toast = vi.fn()
const relaunch = vi.fn(() => Promise.resolve())
const onLocalLogout = vi.fn()
const signIn = (userexpire: number) => writeStoredUserinfo({ uid: 7, originuid: 't', usertype: 'qq', userexpire })

beforeEach(() => {
  vi.clearAllMocks()
  signIn(1)
})

it('ends an expired session once', async () => {
  const expiry = new SessionExpiry({ clock, toast, relaunch, onLocalLogout })
  expect(expiry.checkSessionOrRedirect()).toBe(false)
  // While the first end is still leaving, these two calls must add neither a toast nor a logout.
  expiry.endLostSession()
  expiry.endExpiredSession()
  expect([readStoredUserinfo(), expiry.isExpiring()]).toEqual([null, true])
  await clock.advance(300)
  expect([expiry.isExpiring(), expiry.checkSessionOrRedirect()]).toEqual([false, true])
  expect(toast).toHaveBeenCalledExactlyOnceWith('登录已过期，请重新登录', { ms: 2000 })
  signIn(1)
  expiry.endLostSession()
  // The second relaunch comes 300 ms after the first, inside the 2000 ms rest, so relaunch stays
  // at one call.
  await clock.advance(300)
  expect([toast.mock.lastCall?.[0], onLocalLogout.mock.calls.length, relaunch.mock.calls]).toEqual([
    '会话已失效，请重新登录', 2, [['/pages/login/index']],
  ])
})

it('keeps a valid one, and asks a visitor where he is', () => {
  const onGuestNeedsLogin = vi.fn()
  const expiry = new SessionExpiry({ clock, toast, relaunch, onLocalLogout, onGuestNeedsLogin })
  // A login that expires exactly now still counts as valid.
  signIn(clock.now())
  expect(expiry.checkSessionOrRedirect()).toBe(true)
  writeStoredUserinfo(null)
  expiry.endLostSession()
  expect([onGuestNeedsLogin.mock.calls.length, toast.mock.calls.length]).toEqual([1, 0])
})

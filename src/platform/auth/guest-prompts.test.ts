/*
 * Follows the reminder to bind through a series of simulated launches that share one clock and one
 * store. Each launch builds on what the ones before have stored, so their order can't be changed.
 */
import { expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { writeStoredUserinfo } from '@/utils/session'
import { noteGuestGame, scheduleGuestBindReminder } from './guest-prompts'

vi.mock('@/kit/pages', () => ({ userAtRest: async () => {}, getPages: () => [], openPage: vi.fn() }))

it('reminds a guest after his first game and every three days, unless he is binding his account or has done so', async () => {
  const clock = new ManualClock()
  const signIn = (usertype: string) => writeStoredUserinfo({ uid: 7, originuid: 't', usertype, userexpire: 9e9 })
  // One launch: "after" runs while the 4000 ms delay is still open, and declining the modal at the
  // end clears the way for the next launch.
  async function launched(after: () => void = () => {}) {
    scheduleGuestBindReminder(clock)
    after()
    await clock.advance(4000)
    const { show } = modalState
    resolveModal(false)
    return show
  }
  signIn('yk')
  expect(await launched()).toBe(false)
  // The first game schedules the reminder itself; showing it stores the time, so the launch right
  // after stays quiet.
  expect([await launched(() => noteGuestGame(clock)), await launched()]).toEqual([true, false])
  await clock.advance(3 * 86_400_000)
  // The reminder was due when scheduled, but the second check after the delay finds no guest. No
  // time is stored then, so the next launch as a guest reminds at once.
  expect(await launched(() => signIn('qq'))).toBe(false)
  signIn('yk')
  expect(await launched()).toBe(true)
})

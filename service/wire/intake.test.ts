import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { Intake } from './intake'

const megabyte = 2 ** 20

it('bounds what an account sends at a time and in a minute, on all its lines', async () => {
  const clock = new ManualClock()
  const intake = new Intake(clock)
  const [one, other] = [{}, {}]
  expect([intake.allows(one, 0, 64 * 1024), intake.allows(one, 0, 64 * 1024 + 1)]).toEqual([true, false])
  expect([intake.allows(one, 1, 30 * megabyte), intake.allows(other, 1, 30 * megabyte), intake.allows(other, 2, 30 * megabyte)]).toEqual([true, false, true])
  intake.end(one)
  const sent = Array.from({ length: 6 }, () => {
    const isAllowed = intake.allows(one, 1, 40 * megabyte)
    intake.end(one)
    return isAllowed
  })
  expect(sent).toEqual([true, true, true, true, true, false])
  await clock.advance(60_000)
  expect(intake.allows(one, 1, 40 * megabyte)).toBe(true)
})

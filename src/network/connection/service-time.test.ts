import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { ServiceTime } from './service-time'

it('knows the service’s time behind a slow line, whatever the device’s own clock shows', async () => {
  const clock = new ManualClock(50_000)
  const time = new ServiceTime(clock)
  const ask = async (there: number, back: number, ahead = 700_000) => {
    const askedAt = clock.now()
    await clock.advance(there)
    const told = clock.now() + ahead
    await clock.advance(back)
    time.learn(askedAt, told)
    return time.now() - clock.now()
  }
  expect(await ask(1000, 1000)).toBe(700_000)
  // One way was stuck: the quicker answer knows better, before and after.
  expect([await ask(40, 3000), await ask(20, 20), await ask(3000, 40)]).toEqual([700_000, 700_000, 700_000])
  time.learn(clock.now(), undefined)
  expect(time.now() - clock.now()).toBe(700_000)
  // Another service answers, or the device's clock has been set.
  expect(await ask(900, 900, 90_000)).toBe(90_000)
})

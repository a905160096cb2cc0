import { setImmediate as nextRound } from 'node:timers/promises'
import { expect, it, onTestFinished, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { Intake, type Sender } from './intake'
import { Turns } from './turns'

const megabyte = 2 ** 20

it('lets senders wait while an address or all of them keep too much, and cuts those who stop', async () => {
  // No turn takes any time.
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const clock = new ManualClock()
  const intake = new Intake(clock, new Turns())
  const states = new Map<string, string>()
  const senders = new Map<string, Sender>()
  const grow = async (name: string, size: number) => {
    const note = (state: string) => () => void states.set(name, state)
    const [address = '', account] = name.split(' ')
    const sender = senders.get(name) ?? { address, account: name + account, pause: note('waits'), resume: note('reads'), cut: note('cut') }
    senders.set(name, sender)
    intake.grow(name, size, sender)
    for (let round = 0; round < 4; round++) await nextRound()
    return states.get(name)
  }
  // The oldest goes on whatever it keeps.
  expect([await grow('a 1', 30 * megabyte), await grow('a 2', 19 * megabyte), await grow('a 3', 2 * megabyte)]).toEqual(['reads', 'reads', 'waits'])
  expect(await grow('b 1', megabyte)).toBe('reads')
  intake.end('a 1')
  expect(states.get('a 3')).toBe('reads')

  // What is there as a whole waits for its answer, however long that takes.
  intake.complete('b 1', megabyte, senders.get('b 1')!)
  await clock.advance(9000)
  await grow('a 3', 3 * megabyte)
  await clock.advance(2000)
  expect(Object.fromEntries(states)).toMatchObject({ 'a 2': 'cut', 'a 3': 'reads', 'b 1': 'waits' })
  intake.end('b 1')
  expect(states.get('b 1')).toBe('reads')
})

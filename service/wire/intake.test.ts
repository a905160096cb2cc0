/*
 * Drives an Intake by a clock that the test moves itself, with senders that only note the last
 * thing they were told: wait, read on, or cut.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { Intake, type Sender } from './intake'

const megabyte = 2 ** 20

function open() {
  const clock = new ManualClock()
  const intake = new Intake(clock)
  const states = new Map<string, string>()
  const senders = new Map<string, Sender>()
  /** `name` is an address and the number of an account behind it. */
  const senderOf = (name: string): Sender => {
    const note = (state: string) => () => void states.set(name, state)
    const [address = '', account] = name.split(' ')
    const sender = senders.get(name) ?? { address, account: Number(account), pause: note('waits'), resume: note('reads'), cut: note('cut') }
    senders.set(name, sender)
    return sender
  }
  // 20 ms cover the 1 ms until the next block and the 10 ms until somebody without room is asked
  // again.
  const grow = async (name: string, size: number) => {
    intake.grow(name, size * megabyte, senderOf(name))
    await clock.advance(20)
    return states.get(name)
  }
  return { clock, intake, states, senderOf, grow }
}

it('lets senders wait while an address keeps too much, those last who were there first, and cuts who stops', async () => {
  const { clock, intake, states, senderOf, grow } = open()
  // The first goes on whatever it keeps.
  expect([await grow('a 60', 30), await grow('a 61', 19), await grow('a 62', 2)]).toEqual(['reads', 'waits', 'waits'])
  // 7 is the older account, so what 60 to 62 keep doesn't count against it; b has an address of
  // its own.
  expect([await grow('a 7', 1), await grow('a 7', 3), await grow('b 63', 1)]).toEqual(['reads', 'reads', 'reads'])
  intake.end('a 60')
  await clock.advance(20)
  // Of a third of 50 MB, about 16.7, 61 finds 4 taken before it, but 62 finds 19 + 4 = 23.
  expect([states.get('a 61'), states.get('a 62')]).toEqual(['reads', 'waits'])

  // What is there as a whole waits for its answer, however long that takes.
  intake.complete('b 63', megabyte, senderOf('b 63'))
  await clock.advance(9000)
  await grow('a 61', 20)
  await clock.advance(2000)
  // 7 has sent nothing for over 10 seconds. 61 began a new block 2 seconds ago, and whoever is
  // paused isn't timed.
  expect(Object.fromEntries(states)).toMatchObject({ 'a 7': 'cut', 'a 61': 'reads', 'a 62': 'waits', 'b 63': 'waits' })
  intake.end('b 63')
  expect(states.get('b 63')).toBe('reads')
})

/*
 * Runs `Alarms` on a clock moved by hand, so that each test can note what rang and compare it with
 * exact times.
 */
import { expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { Alarms } from './alarms'
import { Connections } from './connections'

function open() {
  const clock = new ManualClock()
  return { clock, alarms: new Alarms({ clock, connections: new Connections(), store: { transaction: (run) => run() } }) }
}

it('rings until that succeeds, whatever the calendar says', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { clock, alarms } = open()
  let isFull = true
  const rung: string[] = []
  alarms.set('flag', clock.now() + 5000, () => {
    if (isFull) throw new Error('the disk is full')
    rung.push('flag')
  })
  clock.jump = -86_400_000
  // Rings in vain at 5000, 6000, 7000 and 8000; the next try at 9000 succeeds. Only the first
  // failure is logged, hence one error.
  await clock.advance(8000)
  isFull = false
  await clock.advance(1000)
  await clock.advance(9000)
  expect([rung, error.mock.calls.length]).toEqual([['flag'], 1])
  error.mockRestore()
})

it('rings once, at the time that was set last', async () => {
  const { clock, alarms } = open()
  const rung: [string, number][] = []
  const start = clock.now()
  const set = (name: string, ms: number): void => alarms.set(name, start + ms, () => rung.push([`${name} ${ms}`, clock.now() - start]))
  // Putting off keeps the timer: it wakes at 1000, finds 3000 and sleeps again. The earlier time
  // for 'hurried' needs a new timer instead.
  set('put off', 1000)
  set('put off', 3000)
  set('hurried', 3000)
  set('hurried', 2000)
  set('taken back', 1000)
  set('taken back', 3000)
  alarms.set('taken back', null, () => {})
  await clock.advance(9000)
  expect(rung).toEqual([['hurried 2000', 2000], ['put off 3000', 3000]])
})

it('goes by the calendar where a date is meant', async () => {
  const { clock, alarms } = open()
  const day = 86_400_000
  const rung: string[] = []
  alarms.onDate('due', (clock.date() + 3 * day) / 1000, () => rung.push('due'))
  // After one day's sleep the alarm looks at the date again and sleeps another day. The jump then
  // makes day two on the clock day three by date, so it rings there; a single sleep of three days
  // would be a day late.
  await clock.advance(day)
  clock.jump = day
  await clock.advance(day - 1)
  expect(rung).toEqual([])
  await clock.advance(1)
  expect(rung).toEqual(['due'])
})

/*
 * Covers the event emitter, the matching of reply ids and the helpers for late answers. Time comes
 * from a `ManualClock`, so the limits run out without real waiting.
 */
import { expect, it, vi } from 'vitest'
import { ManualClock } from './clock'
import { EventEmitter } from './event-emitter'
import { matchPendingId } from './json'
import { joined, Newest, withLimit } from './late'

it('keeps the handlers of a running emission', () => {
  const emitter = new EventEmitter<{ tick: number }>()
  const late = vi.fn()
  // Adds `late` in the middle of an emission. `emit` goes through a copy of the set, so `late`
  // hears 2 but not 1.
  const first = vi.fn(() => emitter.on('tick', late))
  const stop = emitter.on('tick', first)
  emitter.emit('tick', 1)
  expect(late).not.toHaveBeenCalled()
  stop()
  emitter.emit('tick', 2)
  expect(first).toHaveBeenCalledTimes(1)
  expect(late).toHaveBeenCalledExactlyOnceWith(2)
  emitter.off()
  emitter.emit('tick', 3)
  expect(late).toHaveBeenCalledTimes(1)
})

it('finds a pending request by the forms an id comes in', () => {
  const table = new Map([[7, 'x']])
  // '07' finds nothing because the number 7 is written '7', and 8 is missing from the table.
  expect([7, '7', ' 7 ', '07', null, 8].map((id) => matchPendingId(table, id))).toEqual([7, 7, 7, null, null, null])
})

it('lets the newest request win and others join a running one', async () => {
  const newest = new Newest()
  const first = newest.begin()
  const second = newest.begin()
  expect([first(), second()]).toEqual([false, true])

  // Answers its own call count, so [1, 1] shows that both callers shared one run.
  const run = vi.fn(async () => run.mock.calls.length)
  const shared = joined(run)
  expect(await Promise.all([shared(), shared()])).toEqual([1, 1])
  expect(await shared()).toBe(2)
})

it('limits the wait, not the work', async () => {
  const clock = new ManualClock()
  const late = withLimit(new Promise(() => {}), 1000, clock, () => new Error('too late'))
  // Attached before the clock moves, so that the rejection already has a handler when it comes.
  const refused = expect(late).rejects.toThrow('too late')
  await clock.advance(1000)
  await refused
  await expect(withLimit(Promise.resolve(1), 1000, clock, () => new Error('too late'))).resolves.toBe(1)
  // Lets the pending promises settle, so that the finished work has cancelled its timer before the
  // count.
  await clock.advance(0)
  expect(clock.pending).toBe(0)
})

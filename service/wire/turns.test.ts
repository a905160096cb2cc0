/*
 * Checks the order in which `Turns` serves its work, and what it refuses. Only `performance` is
 * faked: rounds of the event loop really pass, while measured time moves only when a test advances
 * it. Thus a `run` that advances 30 ms counts as holding everybody up for 30 ms.
 */
import { setImmediate as nextRound } from 'node:timers/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Turns, visitorsLongest } from './turns'

/**
 * Above the 16 KiB that still count as short, below the 64 KiB where `Intake` begins to count.
 */
const long = 50_000

// A busy machine takes its time.
beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }))
afterEach(() => void vi.useRealTimers())

function open() {
  const turns = new Turns()
  const done: string[] = []
  // The name tells the asker: "a1 x" comes from address "a", account "a1".
  const take = (name: string, size = 1) => turns.take({ address: name[0]!, account: name.slice(0, 2) }, { run: () => void done.push(name), size })
  return { turns, done, take }
}

it('answers short requests first, then long ones in turn by address and account, and nobody’s out of their order', async () => {
  const { done, take } = open()
  for (const name of ['a1 begins', 'a1 x', 'a1 y', 'a2 x', 'b1 x']) take(name, long)
  await nextRound()
  // "a1 then" is short, but its account has long ones waiting, so it queues behind them.
  for (const name of ['a1 then', 'a3 short', 'b2 short']) take(name)
  await expect.poll(() => done).toEqual(['a1 begins', 'a3 short', 'b2 short', 'a1 x', 'b1 x', 'a2 x', 'a1 y', 'a1 then'])
})

it('answers those later who have held everybody up again and again', async () => {
  const { turns, done, take } = open()
  const hold = async () => void vi.advanceTimersByTime(30)
  const answerSlowly = async () => {
    await new Promise<void>((resolve) => turns.take({ address: 'a', account: 1 }, { size: 1, run: () => hold().then(resolve) }))
    await nextRound()
  }
  // 30 ms is over the limit of 25. The first time sets the mark 1000 ms ahead, which isn't yet
  // more than 1000; the second leaves it 1970 ahead, so the asker counts as long.
  await answerSlowly()
  turns.take({ address: 'a', account: 1 }, { size: 1, run: () => void done.push('a once') })
  take('b1 once')
  await expect.poll(() => done.splice(0)).toEqual(['a once', 'b1 once'])
  await answerSlowly()
  // Keeps the process busy, or "a again" would be served at once for want of others.
  take('b1 begins')
  turns.take({ address: 'a', account: 1 }, { size: 1, run: () => void done.push('a again') })
  take('b1 x')
  await expect.poll(() => done).toEqual(['b1 begins', 'b1 x', 'a again'])
})

it('lets an address rest after a long one, and others not', async () => {
  const { turns, done, take } = open()
  turns.take({ address: 'a', account: 'a1' }, { size: long, run: () => void vi.advanceTimersByTime(30) })
  await nextRound()
  for (const name of ['a2 x', 'b1 x']) take(name, long)
  await expect.poll(() => done).toEqual(['b1 x'])
  // The 30 ms of rest are over now, so address "a" may have its long turn.
  vi.advanceTimersByTime(30)
  await expect.poll(() => done).toEqual(['b1 x', 'a2 x'])
})

it('refuses what no honest app has waiting, and goes on when an answer fails', async () => {
  const { done, take } = open()
  // The first is served at once and 100 wait, so index 100 is the last one taken.
  expect(Array.from({ length: 102 }, () => take('a1')).lastIndexOf(true)).toBe(100)
  // Sixteen times 64 KiB fill the 1 MiB exactly. One byte more each, and the limit of 12 long ones
  // applies instead.
  expect(Array.from({ length: 30 }, () => take('a2', visitorsLongest)).lastIndexOf(true)).toBe(15)
  expect(Array.from({ length: 30 }, () => take('a3', visitorsLongest + 1)).lastIndexOf(true)).toBe(11)
  await expect.poll(() => done.length).toBe(129)

  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  const turns = new Turns()
  const asker = { address: 'a', account: 1 }
  turns.take(asker, { size: 1, run: () => { throw new Error('broken') } })
  // Resolves only if the loop went on after the throw.
  await new Promise<void>((resolve) => turns.take(asker, { size: 1, run: resolve }))
  error.mockRestore()
})

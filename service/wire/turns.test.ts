import { setImmediate as nextRound } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { Turns } from './turns'

it('lets others in between what one asks for at once, and refuses what is too much', async () => {
  const turns = new Turns()
  const done: string[] = []
  const take = (asker: string, size = 1) => turns.take(asker, { run: () => done.push(asker), size })
  expect([take('a'), take('a'), take('a'), take('a', 50 * 2 ** 20)]).toEqual([true, true, true, false])
  await nextRound()
  take('b')
  await expect.poll(() => done).toEqual(['a', 'b', 'a', 'a'])
  expect(Array.from({ length: 102 }, () => take('c')).lastIndexOf(true)).toBe(100)
})

/*
 * Covers an item that is replaced while the one before it is still being sent.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { itemKeys } from '@/kit/storage'
import { KeptList } from './kept-list'

it('sends the newest of what stands under one id last', async () => {
  const clock = new ManualClock()
  const sent: number[] = []
  const answers: (() => void)[] = []
  const list = new KeptList<number, string>('switch', {
    clock,
    read: (value) => (typeof value === 'number' ? value : null),
    send(item) {
      sent.push(item)
      return new Promise((resolve) => answers.push(() => resolve(`took ${item}`)))
    },
  })
  // Never settles, since the next call puts its own resolver under the same place.
  void list.keep('sound', 1)
  const answer = list.keep('sound', 0)
  await clock.advance(0)
  expect(sent).toEqual([1])
  // This answer finds 0 stored instead of 1, so it settles nothing and 0 is sent.
  answers[0]?.()
  await clock.advance(0)
  answers[1]?.()
  expect([await answer, sent, itemKeys()]).toEqual(['took 0', [1, 0], []])
})

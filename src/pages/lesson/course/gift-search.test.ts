/*
 * Runs the gift search on fake timers, with answers that the test releases by hand and so in an
 * order of its choice.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { GiftMember } from '@/network/lessons/lesson-api'
import { useGiftSearch } from './gift-search'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('shows only whom the typed uid belongs to', async () => {
  const answers = new Map<string, (members: GiftMember[]) => void>()
  const search = vi.fn((uid: string) => new Promise<GiftMember[]>((resolve) => answers.set(uid, resolve)))
  const scope = effectScope()
  const gift = scope.run(() => useGiftSearch(search))
  if (!gift) throw new Error('no scope')
  const member = (uid: string) => ({ uid, nickname: '飞霜', avatar: '' })

  // Three values within one pause lead to a single search, for the trimmed last one.
  for (const typed of ['1', '10', ' 100 ']) gift.uid = typed
  await vi.advanceTimersByTimeAsync(350)
  gift.uid = '1002'
  await vi.advanceTimersByTimeAsync(350)
  expect(search.mock.calls).toEqual([['100'], ['1002']])

  // The answer for 100 comes after that for 1002; its empty list must neither clear the members
  // nor set a failure.
  answers.get('1002')?.([member('1002')])
  answers.get('100')?.([])
  await vi.advanceTimersByTimeAsync(0)
  expect([gift.members, gift.failure]).toEqual([[member('1002')], ''])

  // A new uid clears what was shown at once, before the timer runs.
  gift.uid = '9'
  expect([gift.members, gift.failure]).toEqual([[], ''])
  await vi.advanceTimersByTimeAsync(350)
  answers.get('9')?.([])
  await vi.advanceTimersByTimeAsync(0)
  expect(gift.failure).toBe('未找到该 uid 的棋友')
  scope.stop()
})

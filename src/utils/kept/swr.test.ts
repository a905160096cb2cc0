/*
 * Follows cached answers through memory, the device and a change of user, with a clock that the
 * test moves.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { itemKeys, writeItem } from '@/kit/storage'
import { swrMerge, swrRead, swrWrite, userScopedKey } from './swr'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('keeps what a user saw last for a day, and on the device if asked', () => {
  writeItem('userinfo', { uid: 7 })
  swrWrite(userScopedKey('home'), [1])
  swrMerge(userScopedKey('card'), { a: 1, b: 1 }, { persist: true })
  swrMerge(userScopedKey('card'), { b: 2 }, { persist: true })
  expect([swrRead('home:7'), swrRead('card:7')]).toEqual([[1], { a: 1, b: 2 }])
  expect(itemKeys().filter((key) => key.startsWith('__swr__'))).toEqual(['__swr__:card:7'])

  // Of an earlier run.
  writeItem('__swr__:old:7', { v: 'x', t: Date.now() - 1 })
  expect(swrRead(userScopedKey('old'))).toBe('x')
  // The card is now exactly a day old, and only a younger entry is read.
  vi.advanceTimersByTime(86_400_000)
  expect([swrRead('old:7'), swrRead('card:7')]).toEqual([null, null])

  writeItem('userinfo', { uid: '' })
  // Without a uid the key is null, so nothing is written and the read gives null.
  swrWrite(userScopedKey('card'), 1)
  expect(swrRead(userScopedKey('card'))).toBeNull()
})

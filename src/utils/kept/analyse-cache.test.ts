/*
 * Checks which reviews stay on the device when records change, and when more or longer ones come
 * than it keeps.
 */
import { expect, it } from 'vitest'
import { readItem, writeItem } from '@/kit/storage'
import { dropAnalyseCache, flattenIds, keepAnalyseCache, readAnalyseCache } from './analyse-cache'

it('drops the reviews of changed records only', () => {
  for (const id of [5, 7, 12]) writeItem(`__analyse_cache_v2__${id}`, 'x')
  expect(flattenIds([[5, ' '], '7 ', null, Number.NaN])).toEqual([5, '7'])
  dropAnalyseCache([[5, ' '], '7 ', null])
  expect([5, 7, 12].map((id) => readItem(`__analyse_cache_v2__${id}`))).toEqual([undefined, undefined, 'x'])
})

it('keeps the last thirty reviews, none of them huge', () => {
  for (let id = 1; id <= 31; id++) keepAnalyseCache(id, { id })
  // Kept again, 2 moves to the newest end, so 32 pushes out 3, now the oldest.
  keepAnalyseCache(2, { again: true })
  keepAnalyseCache(32, {})
  // Quotes and braces take it past the limit, so the earlier review of 5 goes too.
  keepAnalyseCache(5, { text: 'x'.repeat(150_000) })
  expect([1, 2, 3, 4, 5, 32].map(readAnalyseCache)).toEqual([undefined, { again: true }, undefined, { id: 4 }, undefined, {}])
})

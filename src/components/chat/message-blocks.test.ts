/*
 * Checks `cutIntoBlocks` on one growing list, where each result is passed on as the `before` of
 * the next cut.
 */
import { expect, it } from 'vitest'
import { cutIntoBlocks } from './message-blocks'

it('keeps the blocks in which nothing has changed', () => {
  const numbers = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index)
  const first = cutIntoBlocks(numbers(60, 80), [])
  const grown = cutIntoBlocks(numbers(10, 81), first)
  expect(grown).toEqual([numbers(10, 60), numbers(60, 81)])
  const longer = cutIntoBlocks(numbers(0, 120), grown)
  // The last block held 21, below 50, so the 39 new numbers join it and make 60.
  expect(longer.map(({ length }) => length)).toEqual([10, 50, 60])
  expect(longer[1]).toBe(grown[0])
  // With 60 the last block is full, so 120 starts a block of its own.
  const next = cutIntoBlocks(numbers(0, 121), longer)
  expect([next.length, next[2], next[3]]).toEqual([4, longer[2], [120]])
  // Removing 20 rebuilds only the block that held it; the block of 120 is left empty and
  // disappears.
  const without = cutIntoBlocks(numbers(0, 121).filter((one) => one !== 20 && one !== 120), next)
  expect([without.length, without[0] === next[0], without.flat().length]).toEqual([3, true, 119])
  expect(cutIntoBlocks([], without)).toEqual([])
})

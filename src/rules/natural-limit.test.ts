/*
 * Follows the count through one short game: the check a1a8 leaves it at 2, and the capture i9i8
 * resets it.
 */
import { expect, it } from 'vitest'
import { countQuietPlies } from './natural-limit'
import { parsePosition } from './position'

it('counts the plies since the last capture, checks left out', () => {
  const start = parsePosition('3k4r/9/9/9/9/9/9/9/9/R3K3p w')
  const moves = ['a0a1', 'd9d8', 'a1a8', 'd8d9', 'a8i8', 'i9i8']
  expect(moves.map((_, index) => countQuietPlies(start, moves.slice(0, index + 1)))).toEqual([1, 2, 2, 3, 4, 0])
})

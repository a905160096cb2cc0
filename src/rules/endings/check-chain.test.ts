/*
 * Pins that `nextCheck` finds a checking move when three moves are allowed and returns an empty
 * text when only two are.
 */
import { expect, it } from 'vitest'
import { isSideInCheck } from '../legality'
import { parsePosition, positionAfter } from '../position'
import { nextCheck } from './check-chain'

it('goes by checks where a quiet move would be faster, as long as there is time', () => {
  const position = parsePosition('9/9/5k3/6R1R/9/5n3/9/9/5K3/9 w')
  const check = nextCheck(position, 3)
  expect(isSideInCheck(positionAfter(position, check).board, 'black')).toBe(true)
  expect(nextCheck(position, 2)).toBe('')
})

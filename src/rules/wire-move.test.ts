/*
 * Checks that a move survives the way to the wire and back, and that incomplete or impossible ones
 * come back as null.
 */
import { expect, it } from 'vitest'
import { startFen, startPosition } from './position'
import { readWireMove, toWireMove } from './wire-move'

const opening = { from: { x: 7, y: 7 }, to: { x: 4, y: 7 } }

it('writes a move that reads back, with the side to move', () => {
  const wire = toWireMove(opening, startPosition)
  expect(wire).toEqual({ from_pos: { x: 7, y: 7 }, to_pos: { x: 4, y: 7 }, board: startFen })
  expect(readWireMove(wire)).toEqual(opening)
  expect(readWireMove({ from_pos: { x: '7', y: '7' }, to_pos: { x: '4', y: 7 } })).toEqual(opening)
})

// An empty x must not pass as 0, which `Number('')` would make of it; x 9 is beyond the last file,
// 8.
it.each([
  null, {}, { from_pos: opening.from }, { from_pos: opening.from, to_pos: { x: '', y: 7 } },
  { from_pos: opening.from, to_pos: { x: 4 } }, { from_pos: opening.from, to_pos: { x: 9, y: 7 } },
])('drops %j', (move) => {
  expect(readWireMove(move)).toBeNull()
})

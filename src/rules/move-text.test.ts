/*
 * Checks that a move keeps its meaning between its written forms: coordinates such as h2e2, digits
 * such as 7747, and numbers that have lost their leading zeros. A table runs three converters on
 * the same input, and the second test covers the parsers that give points.
 */
import { expect, it } from 'vitest'
import { formatIccsMove, mirrorMove, normalizeIccsMove, parseIccsMove, parseMoveCoords, toDigitMove } from './move-text'

// The number 0 stays '0' because only positive numbers are padded to four digits.
it.each([
  // input, digits, coordinates, turned by 180 degrees
  ['h2e2', '7747', 'h2e2', 'b7e7'],
  [' H2E2 ', '7747', 'h2e2', 'b7e7'],
  ['7747', '7747', 'h2e2', '1242'],
  [919, '0919', 'a0b0', '8070'],
  [10, '0010', 'a9b9', '8979'],
  [0, '0', '', '0'],
  ['9747', '9747', '', '9747'],
  ['h2e2x', '22', '', 'h2e2x'],
  [undefined, '', '', ''],
])('reads %j in every form', (move, digits, iccs, mirrored) => {
  expect([toDigitMove(move), normalizeIccsMove(move), mirrorMove(move)]).toEqual([digits, iccs, mirrored])
})

it('finds the points of a move', () => {
  const opening = { from: { x: 7, y: 7 }, to: { x: 4, y: 7 } }
  expect(parseMoveCoords('H2e2')).toEqual(opening)
  expect(parseMoveCoords('7747')).toEqual(opening)
  expect(parseIccsMove('h2e2 and more')).toEqual(opening)
  expect(formatIccsMove(opening.from, opening.to)).toBe('h2e2')
  for (const text of ['919', 'h2e2 x', 'j2e2', null]) expect(parseMoveCoords(text)).toBeNull()
  for (const text of ['7747', 'h2', '']) expect(parseIccsMove(text)).toBeNull()
})

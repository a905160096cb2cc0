/*
 * Checks how position texts become rows and how the fixed set of pieces is seated on them, from a
 * full board to surplus letters and broken text.
 */
import { expect, it } from 'vitest'
import { startBoardFen } from '@/rules/fen'
import { pieceSet, seatPieces, type Piece } from './pieces'
import { rowsFromPositionText } from './position-rows'

const allPieces = (): Piece[] => pieceSet.map((letter) => ({ letter, square: null }))
const seated = (pieces: Piece[]) => pieces.filter(({ square }) => square)

it('seats every piece of a position once, and moves only those that must', () => {
  const pieces = allPieces()
  seatPieces(pieces, rowsFromPositionText(startBoardFen))
  expect(seated(pieces)).toHaveLength(32)
  const before = pieces.map(({ square }) => square)
  seatPieces(pieces, rowsFromPositionText('rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR'))
  // Compares by identity: a piece that stays keeps its square object, a reseated one gets a new
  // one. Here one cannon stays at x = 1.
  const moved = pieces.filter(({ square }, index) => square !== before[index])
  expect(moved).toEqual([{ letter: 'C', square: { x: 4, y: 7 } }])
})

it('leaves out what the set does not hold', () => {
  const pieces = allPieces()
  // The set holds two R and no x; rows are read from the left, so the third R finds no spare.
  seatPieces(pieces, rowsFromPositionText('RRRx5/9/9/9/9/9/9/9/9/9'))
  expect(seated(pieces)).toEqual([{ letter: 'R', square: { x: 0, y: 0 } }, { letter: 'R', square: { x: 1, y: 0 } }])
})

it('reads a position text as far as it goes', () => {
  const rows = rowsFromPositionText('rnbakabnr1p/4k4 w')
  expect(rows).toHaveLength(10)
  expect(rows[0].join('')).toBe('rnbakabnr')
  expect(rows[1]).toEqual(['', '', '', '', 'k', '', '', '', ''])
  expect(rowsFromPositionText(undefined).flat().join('')).toBe('')
})

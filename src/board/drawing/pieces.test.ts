/*
 * Checks how pieces are matched to the squares of a position, and how changed squares are counted.
 * The seating tests apply one position after another to the same list, because the result depends
 * on where the pieces stood before.
 */
import { expect, it } from 'vitest'
import { parseFenBoard, startBoardFen } from '@/rules/fen'
import { parsePosition, positionAfter, startPosition } from '@/rules/position'
import { countChanges, pieceSet, seatPieces, type Piece } from './pieces'

/**
 * A new list for each test, since `seatPieces` changes the pieces in place.
 */
const allPieces = (): Piece[] => pieceSet.map((letter) => ({ letter, square: null }))
const seated = (pieces: Piece[]) => pieces.filter(({ square }) => square)

it('seats every piece of a position once, and moves only those that must', () => {
  const pieces = allPieces()
  seatPieces(pieces, parseFenBoard(startBoardFen))
  expect(seated(pieces)).toHaveLength(32)
  const before = pieces.map(({ square }) => square)
  seatPieces(pieces, parseFenBoard('rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR'))
  // Compares the square objects themselves, so a piece that was lifted and put back on its own
  // square would count as moved too.
  const moved = pieces.filter(({ square }, index) => square !== before[index])
  expect(moved).toEqual([{ letter: 'C', square: { x: 4, y: 7 } }])
})

it('moves the piece that left its square, not one that was taken long ago', () => {
  const pieces = allPieces()
  // The first red chariot is taken, the second one goes.
  const places = ['rnbakabnr/9/9/9/9/9/9/9/9/R3K3R', '1nbakabnr/9/9/9/9/9/9/9/9/r3K3R']
  for (const place of places) seatPieces(pieces, parseFenBoard(place))
  const last = pieces.find(({ letter, square }) => letter === 'R' && square)
  // Two red chariots are free here: the taken one, earlier in the list, and the one that just left
  // i0. Taking the first in list order would leave `last` without a square.
  seatPieces(pieces, positionAfter(parsePosition(places[1]), 'i0i5').board)
  expect(last?.square).toEqual({ x: 8, y: 4 })
})

it('leaves out what the set does not hold', () => {
  const pieces = allPieces()
  seatPieces(pieces, parseFenBoard('RRRx5/9/9/9/9/9/9/9/9/9'))
  expect(seated(pieces)).toEqual([{ letter: 'R', square: { x: 0, y: 0 } }, { letter: 'R', square: { x: 1, y: 0 } }])
})

it('counts two squares for a move and four for two plies', () => {
  const start = parseFenBoard(startBoardFen)
  const after = (...moves: string[]) => moves.reduce(positionAfter, startPosition).board
  expect([after(), after('h2e2'), after('b2b9'), after('h2e2', 'h9g7')].map((board) => countChanges(start, board))).toEqual([0, 2, 2, 4])
})

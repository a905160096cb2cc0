/*
 * Plays one move on a small position per row and compares the action flags with the expected
 * number. A row holds a title, the position, the move and the flags.
 */
import { expect, it } from 'vitest'
import { parseFenBoard } from '../fen'
import { parseMoveCoords } from '../move-text'
import { applyMoveToBoard } from '../play-move'
import { legacyActionFlags } from './legacy-action'

// The flags add up: 2 for check, 4 for a mate threat, 8 for a capture, 16 for an attack on a
// piece, so a capturing check gives 10.
it.each([
  ['a check', '4k4/9/9/9/3R5/9/9/9/9/5K3', 'd5e5', 2],
  ['a check that captures', '4k4/9/9/9/3Rp4/9/9/9/9/5K3', 'd5e5', 10],
  ['a mate threat', '9/9/5k3/9/9/9/9/4K4/8R/9', 'i1a1', 4],
  ['a chariot that attacks a horse', '3k5/9/9/7n1/9/9/9/9/R8/5K3', 'a1a6', 16],
  ['the same horse, protected by a pawn', '3k5/9/7p1/7n1/9/9/9/9/R8/5K3', 'a1a6', 0],
  ['a horse that attacks a protected chariot', '3k5/9/7p1/7r1/9/9/9/5N3/9/5K3', 'f2g4', 16],
  ['chariots that face each other', '3k5/9/9/7r1/9/9/9/9/R8/5K3', 'a1a6', 0],
  ['a pawn on its own half', '3k5/9/9/7p1/9/9/9/9/R8/5K3', 'a1a6', 0],
  ['a pawn across the river', '3k5/9/9/9/9/7p1/9/9/R8/5K3', 'a1a4', 16],
  ['a pawn that opens a chariot line', '3k5/9/9/9/9/R2P3c1/9/9/9/5K3', 'd4d5', 16],
  ['a piece that gives a cannon its screen', '3k5/9/9/C6n1/9/9/9/3P5/9/5K3', 'd2d6', 16],
  ['a piece that leaves a cannon one screen', '3k5/9/9/C1PP3n1/9/9/9/9/9/5K3', 'd6d7', 16],
  ['a piece that frees the leg of a horse', '3k5/9/9/7c1/6P2/6N2/9/9/9/5K3', 'g5f5', 16],
  ['a piece that frees the eye of an elephant', '3k5/9/9/9/9/4c4/3P5/2B6/9/5K3', 'd3d4', 16],
])('%s', (_, fen, move, flags) => {
  const board = parseFenBoard(fen)
  const target = parseMoveCoords(move)?.to
  // Read before the move is applied, while the target still holds its old piece.
  const captured = !!target && board[target.y][target.x] !== ''
  const points = applyMoveToBoard(board, move)
  // Copied after the move, to show that computing the flags leaves the board unchanged.
  const before = structuredClone(board)
  expect(points && legacyActionFlags(board, points, captured)).toBe(flags)
  expect(board).toEqual(before)
})

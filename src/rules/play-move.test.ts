/*
 * Checks that a move changes the given board itself and that a failed one writes nothing: after
 * the first a0b0 the origin is empty, so the same text then gives null.
 */
import { expect, it } from 'vitest'
import { formatFenBoard, parseFenBoard, startBoardFen } from './fen'
import { applyMoveToBoard } from './play-move'

it('plays a move on a board in place, whatever stands on the target', () => {
  const board = parseFenBoard(startBoardFen)
  expect(applyMoveToBoard(board, 'a0b0')).toEqual({ from: { x: 0, y: 9 }, to: { x: 1, y: 9 } })
  expect(board[9].slice(0, 2)).toEqual(['', 'R'])
  const before = formatFenBoard(board)
  for (const move of ['a0b0', 'h2', '']) expect(applyMoveToBoard(board, move)).toBeNull()
  expect(formatFenBoard(board)).toBe(before)
})

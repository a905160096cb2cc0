import { expect, it } from 'vitest'
import { formatFenBoard, parseFenBoard, startBoardFen } from './fen'
import { applyMoveToBoard, applyMoveToFen } from './play-move'
import { startFen } from './position'

it('plays a move on a board in place, whatever stands on the target', () => {
  const board = parseFenBoard(startBoardFen)
  expect(applyMoveToBoard(board, 'a0b0')).toEqual({ from: { x: 0, y: 9 }, to: { x: 1, y: 9 } })
  expect(board[9].slice(0, 2)).toEqual(['', 'R'])
  const before = formatFenBoard(board)
  for (const move of ['a0b0', 'h2', '']) expect(applyMoveToBoard(board, move)).toBeNull()
  expect(formatFenBoard(board)).toBe(before)
})

it('plays a move in either form on a position text', () => {
  const text = startFen
  for (const move of ['7747', 'h2e2', 'H2E2 ']) expect(applyMoveToFen(text, move)).toBe(startBoardFen.replace('1C5C1', '1C2C4'))
  for (const move of ['h3e3', '4445', '919', '']) expect(applyMoveToFen(text, move)).toBe(text)
})

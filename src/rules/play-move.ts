import type { RowBoard } from './board'
import { formatFenBoard, parseFenBoard } from './fen'
import { parseMoveCoords, type MovePoints } from './move-text'

/** Plays a move on the board in place, without asking whether it is legal. */
export function applyMoveToBoard(board: RowBoard, move: string | null | undefined): MovePoints | null {
  const points = parseMoveCoords(move)
  if (!points) return null
  const { from, to } = points
  const piece = board[from.y][from.x]
  if (!piece) return null
  board[from.y][from.x] = ''
  board[to.y][to.x] = piece
  return points
}

/** The board part after a move, "h2e2" or "7747"; the position text itself when it can't be played. */
export function applyMoveToFen(positionText: string, move: string | null | undefined): string {
  const board = parseFenBoard(positionText)
  const played = applyMoveToBoard(board, move) ?? applyMoveToBoard(board, move?.replace(/\D/g, ''))
  return played ? formatFenBoard(board) : positionText
}

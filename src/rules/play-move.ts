import type { Board, RowBoard } from './board'
import { parseMoveCoords, type MovePoints } from './move-text'

// Nobody asks here whether a move is legal.

/** The board after a move; it shares all rows but two with the one before, which stays as it is. */
export function boardAfterMove(board: Board, { from, to }: MovePoints): Board {
  const origin = board[from.y].slice()
  const target = from.y === to.y ? origin : board[to.y].slice()
  origin[from.x] = ''
  target[to.x] = board[from.y][from.x]
  const after = board.slice()
  after[from.y] = origin
  after[to.y] = target
  return after
}

/** The letter of what a move takes, "" for nothing. */
export function pieceTaken(board: Board, move: string): string {
  const target = parseMoveCoords(move)?.to
  return target ? board[target.y][target.x] : ''
}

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

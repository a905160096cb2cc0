import { isSameBoard, otherSide, type Board, type Side } from './board'
import { formatFenBoard, parseFenBoard, startBoardFen } from './fen'
import { parseMoveCoords, type MovePoints } from './move-text'
import { boardAfterMove } from './play-move'

/** The pieces, and whose turn it is. It never changes: each move makes another. */
export interface Position {
  readonly board: Board
  readonly side: Side
}

/** Reads what it can: black is to move if a "b" stands behind the board, whatever lies between. */
export function parsePosition(text: string | null | undefined): Position {
  return { board: parseFenBoard(text), side: sideToMove(text) }
}

/** The same of a text whose board nobody asks for. */
export function sideToMove(text: string | null | undefined): Side {
  return /\sb\b/i.test(text ?? '') ? 'black' : 'red'
}

/** Where a game begins that names no other position. */
export function parseStart(text: string | null | undefined): Position {
  return text?.trim() ? parsePosition(text) : startPosition
}

/** The board part and the letter of the side to move. */
export function formatPosition({ board, side }: Position): string {
  return `${formatFenBoard(board)} ${side === 'black' ? 'b' : 'w'}`
}

export const startPosition = parsePosition(startBoardFen)
export const startFen = formatPosition(startPosition)

export function isSamePosition(one: Position, other: Position): boolean {
  return one.side === other.side && isSameBoard(one.board, other.board)
}

/**
 * The position after a move, legal or not: two points, or a text in coordinates or digits. One that can't be read or
 * begins on an empty point changes only the turn.
 */
export function positionAfter({ board, side }: Position, move: MovePoints | string): Position {
  const points = typeof move === 'string' ? parseMoveCoords(move) : move
  const isMove = points !== null && board[points.from.y][points.from.x] !== ''
  return { board: isMove ? boardAfterMove(board, points) : board, side: otherSide(side) }
}

/** The first position of a line, and the one after each of its moves. */
export function positionsAlong(start: Position, moves: readonly (MovePoints | string)[]): Position[] {
  const positions = [start]
  for (const move of moves) positions.push(positionAfter(positions[positions.length - 1], move))
  return positions
}

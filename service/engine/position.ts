import { otherSide, type Board } from '@/rules/board'
import { generalsFacing, isSideInCheck } from '@/rules/legality'
import { isPlacementLegal } from '@/rules/placement'
import type { Position } from '@/rules/position'
import { checkPositionText } from '@/rules/position-text'
import { badRequest } from '../core/refusal'
import { needed } from '../wire/input'

/** A position with what an engine should know of the game that led to it. */
export interface SearchedPosition extends Position {
  /** Plies without a capture before it. */
  quietPlies?: number
  /** The last moves and the position before them: who doesn't know them repeats himself. */
  past?: { start: Position; moves: readonly string[] }
}

/** Reads a position of the app. What can't come about in a game is refused: engines needn't cope with it. */
export function readPosition(value: unknown): Position {
  const { position, error } = checkPositionText(needed(value, 200))
  if (!position) throw badRequest(error)
  if (isMisplaced(position.board) || generalsFacing(position.board) || isSideInCheck(position.board, otherSide(position.side))) throw badRequest('局面不合法')
  return position
}

function isMisplaced(board: Board): boolean {
  return board.some((row, y) => row.some((piece, x) => piece !== '' && !isPlacementLegal(piece, x, y)))
}

/** The side to move has lost: mated, or without a move, which loses as well. */
export function endWord({ board, side }: Position): 'checkmate' | 'stalemate' {
  return isSideInCheck(board, side) ? 'checkmate' : 'stalemate'
}

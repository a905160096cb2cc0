import { otherSide, type Board } from '@/rules/board'
import { validateFenText } from '@/rules/fen'
import { generalsFacing, isSideInCheck } from '@/rules/legality'
import { isPlacementLegal } from '@/rules/placement'
import { parsePosition, type Position } from '@/rules/position'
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
  const { valid, error, boardPart, side } = validateFenText(needed(value, 200))
  if (!valid) throw badRequest(error)
  const position = parsePosition(`${boardPart} ${side}`)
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

import { copyBoard, otherSide, type RowBoard, type Side } from '@/rules/board'
import { formatFenBoard, parseFenBoard, sideLetter, validateFenText } from '@/rules/fen'
import { generalsFacing, isGeneralInCheck, listLegalMovesIccs } from '@/rules/legality'
import { isPlacementLegal } from '@/rules/placement'
import { applyMoveToBoard } from '@/rules/play-move'
import { badRequest } from '../core/refusal'
import { needed } from '../wire/input'

/** A position that an engine can search. */
export interface Position {
  board: RowBoard
  side: Side
  /** Plies without a capture that led here. */
  quietPlies: number
  /** The last moves and the board before them, as far as known: who doesn't know them repeats himself. */
  past?: { board: RowBoard; moves: readonly string[] }
}

export function positionText({ board, side }: Position): string {
  return `${formatFenBoard(board)} ${sideLetter(side)}`
}

/** Reads a position of the app. What can't come about in a game is refused: engines needn't cope with it. */
export function readPosition(value: unknown): Position {
  const { valid, error, boardPart, side: letter } = validateFenText(needed(value, 200))
  if (!valid) throw badRequest(error)
  const board = parseFenBoard(boardPart)
  const side = letter === 'b' ? 'black' : 'red'
  const misplaced = board.some((row, y) => row.some((piece, x) => piece !== '' && !isPlacementLegal(piece, x, y)))
  if (misplaced || generalsFacing(board) || isGeneralInCheck(board, otherSide(side) === 'red')) throw badRequest('局面不合法')
  return { board, side, quietPlies: 0 }
}

export function legalMoves({ board, side }: Position): string[] {
  return listLegalMovesIccs(board, side)
}

export function positionAfterMove({ board, side }: Position, move: string): Position {
  const after = copyBoard(board)
  applyMoveToBoard(after, move)
  return { board: after, side: otherSide(side), quietPlies: 0 }
}

/** The side to move has lost: mated, or without a move, which loses as well. */
export function endWord({ board, side }: Position): 'checkmate' | 'stalemate' {
  return isGeneralInCheck(board, side === 'red') ? 'checkmate' : 'stalemate'
}

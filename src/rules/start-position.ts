import { otherSide, type Board } from './board'
import { generalsFacing, isSideInCheck } from './legality'
import { isPlacementLegal, maxPieceCounts, pieceNames, placementRuleMessage, tandemPawnMessage } from './placement'
import type { Position } from './position'

const countedLetters = [...'aAbBnNrRcCpP']

/** Why no game can start from a position, in words for the user; null when one can. */
export function startPositionFault({ board, side }: Position): string | null {
  if (countOf(board, 'K') !== 1 || countOf(board, 'k') !== 1) return 'FEN 校验失败：局面不合法'
  const fault = misplaced(board) ?? surplus(board) ?? tandem(board)
  if (fault) return fault
  if (generalsFacing(board)) return 'FEN 校验失败：将帅照面'
  // Whoever has just moved can't have left his general to be taken.
  return isSideInCheck(board, otherSide(side)) ? '开局不能将' : null
}

function countOf(board: Board, letter: string): number {
  return board.flat().filter((cell) => cell === letter).length
}

/** The first answer for a piece, row by row from black's side. */
function firstFault(board: Board, faultOf: (letter: string, x: number, y: number) => string | null): string | null {
  for (const [y, row] of board.entries()) {
    for (const [x, letter] of row.entries()) {
      const fault = letter && faultOf(letter, x, y)
      if (fault) return fault
    }
  }
  return null
}

function misplaced(board: Board): string | null {
  return firstFault(board, (letter, x, y) => (isPlacementLegal(letter, x, y) ? null : placementRuleMessage(letter, x, y)))
}

function surplus(board: Board): string | null {
  const letter = countedLetters.find((each) => countOf(board, each) > (maxPieceCounts[each] ?? 0))
  return letter ? `${pieceNames[letter]}最多 ${maxPieceCounts[letter]} 个` : null
}

function tandem(board: Board): string | null {
  return firstFault(board, (letter, x, y) => tandemPawnMessage(board, letter, x, y))
}

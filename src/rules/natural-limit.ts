import { pieceSide } from './board'
import { parseFenBoard, startBoardFen } from './fen'
import { isSideInCheck } from './legality'
import { parseMoveCoords } from './move-text'
import { applyMoveToBoard } from './play-move'

/** So many plies without a capture draw the game. */
export const naturalLimitPlies = 120

/** Plies since the last capture; those that give check don't count. */
export function countQuietPlies(initialFen: string, moves: readonly string[]): number {
  const board = parseFenBoard(initialFen || startBoardFen)
  let count = 0
  for (const move of moves) {
    const target = parseMoveCoords(move)?.to
    const captured = target && board[target.y][target.x]
    const points = applyMoveToBoard(board, move)
    const mover = points && pieceSide(board[points.to.y][points.to.x])
    if (captured) count = 0
    else if (!isSideInCheck(board, mover === 'red' ? 'black' : 'red')) count += 1
  }
  return count
}

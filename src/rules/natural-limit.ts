import { isSideInCheck } from './legality'
import { pieceTaken } from './play-move'
import { positionAfter, type Position } from './position'

/** So many plies without a capture draw the game. */
export const naturalLimitPlies = 120

/** Plies since the last capture; those that give check don't count. */
export function countQuietPlies(start: Position, moves: readonly string[]): number {
  let position = start
  let count = 0
  for (const move of moves) {
    const taken = pieceTaken(position.board, move)
    position = positionAfter(position, move)
    if (taken) count = 0
    else if (!isSideInCheck(position.board, position.side)) count += 1
  }
  return count
}

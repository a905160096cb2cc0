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
    const after = positionAfter(position, move)
    count = quietPliesAfter(count, position, move, after)
    position = after
  }
  return count
}

/** The same one ply later. */
export function quietPliesAfter(count: number, before: Position, move: string, after: Position): number {
  if (pieceTaken(before.board, move)) return 0
  return isSideInCheck(after.board, after.side) ? count : count + 1
}

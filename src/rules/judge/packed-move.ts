import { parseIccsMove } from '../move-text'
import type { BoardPoint } from '../point'
import { squareName } from './squares'

/** A move of the judge board as one number, so that searches neither allocate nor copy. */
export type PackedMove = number

/** What a move took: the piece code in the low four bits, its identity + 1 above them. */
export type PackedUndo = number

/** Moves are written one after the other; a search lets each ply write behind the one before it. */
export type MoveList = Uint16Array

/** Room for the moves of one side on any board that can be set, however odd. */
export const maxMoves = 90 * 17

export function packMove(from: number, to: number): PackedMove {
  return from | (to << 7)
}

export function moveFrom(move: PackedMove): number {
  return move & 127
}

export function moveTo(move: PackedMove): number {
  return move >> 7
}

export function capturedPiece(undo: PackedUndo): number {
  return undo & 15
}

function squareOf({ x, y }: BoardPoint): number {
  return 9 * (9 - y) + x
}

/** Throws for a text that is no move in coordinates. */
export function packMoveText(text: string): PackedMove {
  const points = parseIccsMove(text)
  if (!points) throw new Error('bad move ' + text)
  return packMove(squareOf(points.from), squareOf(points.to))
}

export function packedMoveText(move: PackedMove): string {
  return squareName(moveFrom(move)) + squareName(moveTo(move))
}

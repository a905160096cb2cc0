import { otherSide, pieceSide, type Board, type Side } from '@/rules/board'
import { pseudoLegalTargets } from '@/rules/legality'
import { parseMoveCoords } from '@/rules/move-text'
import { positionAfter, type Position } from '@/rules/position'

/** In hundredths of a pawn; a general is never taken. */
const values: Readonly<Record<string, number>> = { p: 100, a: 200, b: 200, n: 400, c: 450, r: 900 }
const valueOfRoom = 30

/**
 * What a move seems to bring somebody who looks only at the point where it ends: what stands there, whether the piece
 * would be taken, and the room that his pieces get. What else threatens him he doesn't see.
 */
export function glance(position: Position, move: string): number {
  const { board, side } = position
  const points = parseMoveCoords(move)
  if (!points) return 0
  const { from, to } = points
  const after = positionAfter(position, points).board
  const isGuarded = targetsOf(after, otherSide(side)).some(({ x, y }) => x === to.x && y === to.y)
  const loss = isGuarded ? valueOf(board[from.y]![from.x]) : 0
  return valueOf(board[to.y]![to.x]) - loss + valueOfRoom * targetsOf(after, side).length
}

function valueOf(piece: string | undefined): number {
  return values[(piece ?? '').toLowerCase()] ?? 0
}

function targetsOf(board: Board, side: Side) {
  return board.flatMap((row, y) => row.flatMap((piece, x) => (pieceSide(piece) === side ? pseudoLegalTargets(board, { x, y }) : [])))
}

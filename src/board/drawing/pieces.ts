import type { Board } from '@/rules/board'
import type { BoardPoint } from '@/rules/point'

/** One of the 32 pieces that the board can show, on its square or, with none, beside the board. */
export interface Piece {
  readonly letter: string
  square: BoardPoint | null
}

const side = 'RRNNBBAAKCCPPPPP'

export const pieceSet: readonly string[] = [...side, ...side.toLowerCase()]

/**
 * Seats the pieces as the position says. Who stands right stays, and an empty square gets the piece that has just left
 * another one before any that lay beside the board. A kind's surplus pieces aren't shown.
 */
export function seatPieces(pieces: readonly Piece[], board: Board): void {
  const taken = board.map((row) => row.map(() => false))
  const leaving: Piece[] = []
  for (const piece of pieces) {
    if (!piece.square) continue
    const { x, y } = piece.square
    if (board[y][x] === piece.letter && !taken[y][x]) taken[y][x] = true
    else leaving.push(piece)
  }
  for (const piece of leaving) piece.square = null
  const candidates = [...leaving, ...pieces]
  board.forEach((row, y) =>
    row.forEach((letter, x) => {
      if (!letter || taken[y][x]) return
      const free = candidates.find((piece) => !piece.square && piece.letter === letter)
      if (free) free.square = { x, y }
    }),
  )
}

/** How many squares hold something else. */
export function countChanges(one: Board, other: Board): number {
  return one.reduce((count, row, y) => count + row.filter((letter, x) => letter !== other[y][x]).length, 0)
}

export function isSameSquare(one: BoardPoint | null, other: BoardPoint | null): boolean {
  return one?.x === other?.x && one?.y === other?.y
}

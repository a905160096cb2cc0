import type { RowBoard } from '@/rules/board'
import type { BoardPoint } from '@/rules/point'

/** One of the 32 pieces that the board can show, on its square or, with none, beside the board. */
export interface Piece {
  readonly letter: string
  square: BoardPoint | null
}

const side = 'RRNNBBAAKCCPPPPP'

export const pieceSet: readonly string[] = [...side, ...side.toLowerCase()]

/** Seats the pieces as the position says. Who stands right stays; a kind's surplus pieces aren't shown. */
export function seatPieces(pieces: readonly Piece[], board: RowBoard): void {
  const taken = board.map((row) => row.map(() => false))
  for (const piece of pieces) {
    if (!piece.square) continue
    const { x, y } = piece.square
    if (board[y][x] === piece.letter && !taken[y][x]) taken[y][x] = true
    else piece.square = null
  }
  board.forEach((row, y) =>
    row.forEach((letter, x) => {
      if (!letter || taken[y][x]) return
      const spare = pieces.find((piece) => !piece.square && piece.letter === letter)
      if (spare) spare.square = { x, y }
    }),
  )
}

export function isSameSquare(one: BoardPoint | null, other: BoardPoint | null): boolean {
  return one?.x === other?.x && one?.y === other?.y
}

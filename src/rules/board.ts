export type Side = 'red' | 'black'

/** 10 rows from black's back rank down, each of 9 cells: a FEN letter, or "" for an empty point. */
export type RowBoard = string[][]

export function emptyBoard(): RowBoard {
  return Array.from({ length: 10 }, () => Array<string>(9).fill(''))
}

export function copyBoard(board: RowBoard): RowBoard {
  return board.map((row) => row.slice())
}

/** The board turned by 180 degrees, as the black player sees it. */
export function rotateBoard<Board extends RowBoard | null | undefined>(board: Board): Board | RowBoard {
  if (!board?.length) return board
  return [...board].reverse().map((row) => Array.from({ length: 9 }, (_, x) => row[8 - x] ?? ''))
}

function isRedPiece(cell: string): boolean {
  return cell >= 'A' && cell <= 'Z'
}

export function pieceSide(cell: string | null | undefined): Side | null {
  if (!cell) return null
  return isRedPiece(cell) ? 'red' : 'black'
}

export function otherSide(side: Side): Side {
  return side === 'red' ? 'black' : 'red'
}

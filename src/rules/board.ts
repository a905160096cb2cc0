export type Side = 'red' | 'black'

/** 10 rows from black's back rank down, each of 9 cells: a FEN letter, or "" for an empty point. */
export type Board = readonly (readonly string[])[]

/** One that whoever made it still changes. */
export type RowBoard = string[][]

export function emptyBoard(): RowBoard {
  const board: RowBoard = []
  for (let y = 0; y < 10; y++) board.push(['', '', '', '', '', '', '', '', ''])
  return board
}

export function copyBoard(board: Board): RowBoard {
  return board.map((row) => row.slice())
}

export function isSameBoard(one: Board, other: Board): boolean {
  return one.every((row, y) => row.every((cell, x) => cell === other[y][x]))
}

/** The board turned by 180 degrees, as the black player sees it. */
export function rotateBoard(board: Board): RowBoard {
  return [...board].reverse().map((row) => [...row].reverse())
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

/** Who is to move after so many plies of a game that `first` began. */
export function sideAfter(first: Side, plies: number): Side {
  return plies % 2 === 0 ? first : otherSide(first)
}

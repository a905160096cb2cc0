import { emptyBoard, type Board, type RowBoard } from './board'

export const startBoardFen = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'
/** An empty board, as far as there can be one. */
export const bareGeneralsFen = '3k5/9/9/9/9/9/9/9/9/4K4 w'

/** Reads what it can: unknown letters stay, surplus points are dropped, missing ones are empty. */
export function parseFenBoard(positionText: string | null | undefined): RowBoard {
  const board = emptyBoard()
  const rows = (positionText ?? '').trim().split(/\s/, 1)[0].split('/')
  if (rows.length !== 10) return board
  rows.forEach((row, y) => {
    let x = 0
    for (const character of row) {
      if (character >= '0' && character <= '9') {
        x += Number(character)
      } else {
        if (x <= 8) board[y][x] = character
        x += 1
      }
    }
  })
  return board
}

export function formatFenBoard(board: Board): string {
  return board.map(formatRow).join('/')
}

function formatRow(row: readonly string[]): string {
  let text = ''
  let empty = 0
  for (const cell of row) {
    if (!cell) {
      empty += 1
      continue
    }
    if (empty) text += empty
    text += cell
    empty = 0
  }
  return empty ? text + empty : text
}

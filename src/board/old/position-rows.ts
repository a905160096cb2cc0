import { emptyBoard, type RowBoard } from '@/rules/board'
import { boardPartOf } from '@/rules/fen'

/** Reads whatever stands there: missing rows stay empty, surplus rows and files are dropped. */
export function rowsFromPositionText(positionText: unknown): RowBoard {
  const board = emptyBoard()
  if (typeof positionText !== 'string') return board
  const rows = boardPartOf(positionText).split('/').slice(0, 10)
  rows.forEach((row, y) => {
    let x = 0
    for (const character of row) {
      if (x > 8) break
      if (character >= '0' && character <= '9') x += Number(character)
      else board[y][x++] = character
    }
  })
  return board
}

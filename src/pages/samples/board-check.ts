/*
 * Compares the drawn pieces with a board by writing both as texts like "R 0,9", and returns the
 * differences as readable lines; an empty list means that they agree.
 */
import type { VisibleSprite } from '@/board/drawing/visible-sprites'
import type { Board } from '@/rules/board'

const piecesInAll = 32

/** Where the picture shows something else than the page's position; in the editor the trays hold all other pieces. */
export function differences(drawn: VisibleSprite[] | null, board: Board, editing: boolean): string[] {
  if (!drawn) return ['没有棋盘']
  const place = (letter: string, x: number, y: number) => `${letter} ${x},${y}`
  // Pieces at -1 and below or at 10 and above lie off the board and are not compared.
  const onBoard = drawn.filter(({ y }) => y > -1 && y < 10)
  const seen = onBoard.map(({ letter, x, y }) => place(letter, x, y))
  const wanted = board.flatMap((row, y) => row.flatMap((letter, x) => (letter ? [place(letter, x, y)] : [])))
  // A second piece drawn on the same square with the same letter is surplus too: its text is
  // wanted, but `indexOf` finds the earlier one.
  const surplus = seen.filter((each, index) => !wanted.includes(each) || seen.indexOf(each) !== index)
  const missing = wanted.filter((each) => !seen.includes(each))
  return [
    ...surplus.map((each) => `多 ${each}`),
    ...missing.map((each) => `缺 ${each}`),
    ...(editing && drawn.length !== piecesInAll ? [`共 ${drawn.length} 子`] : []),
  ]
}

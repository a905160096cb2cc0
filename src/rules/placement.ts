/*
 * Decides whether a piece may stand on a square and words the refusal when it may not. Upper-case
 * letters are red, at home on the high rows, and lower-case ones black. isPlacementLegal judges by
 * letter and square without the board, while tandemPawnMessage looks at the board for a second
 * pawn, so a caller has to ask both.
 */
import type { Board } from './board'
import type { BoardPoint } from './point'

function points(text: string): BoardPoint[] {
  // A word is a file digit and a row digit: '30' is x 3, y 0.
  return text.split(' ').map(([x, y]) => ({ x: Number(x), y: Number(y) }))
}

const squaresOf: Record<string, BoardPoint[] | undefined> = {
  k: points('30 40 50 31 41 51 32 42 52'),
  K: points('37 47 57 38 48 58 39 49 59'),
  a: points('30 50 41 32 52'),
  A: points('39 59 48 37 57'),
  b: points('20 60 02 42 82 24 64'),
  B: points('25 65 07 47 87 29 69'),
}
/**
 * A pawn can't change its file before it crosses the river, so until then it stands on one of its
 * starting files.
 */
const pawnFiles = [0, 2, 4, 6, 8]

/** Each side has one general; it is moved, never added. */
export const maxPieceCounts: Record<string, number | undefined> = {
  a: 2, A: 2, b: 2, B: 2, n: 2, N: 2, r: 2, R: 2, c: 2, C: 2, p: 5, P: 5,
}

export const pieceNames: Record<string, string | undefined> = {
  a: '士', A: '仕', b: '象', B: '相', n: '馬', N: '傌', r: '車', R: '俥', c: '砲', C: '炮', p: '卒', P: '兵',
}

const tandemPawnMessages = {
  P: '同列未过河的兵不可前后相邻',
  p: '同列未过河的卒不可前后相邻',
}

export function isPlacementLegal(letter: string, x: number, y: number): boolean {
  if (letter === 'p') return y >= 3 && (y > 4 || pawnFiles.includes(x))
  if (letter === 'P') return y <= 6 && (y < 5 || pawnFiles.includes(x))
  return squaresOf[letter]?.some((square) => square.x === x && square.y === y) ?? true
}

const refusals: Record<string, string | undefined> = {
  k: '将只能在黑方九宫内',
  K: '帅只能在红方九宫内',
  a: '士只能在黑方九宫斜线格',
  A: '仕只能在红方九宫斜线格',
  b: '象不能过河，且只能落象眼位',
  B: '相不能过河，且只能落相眼位',
}

/**
 * Presumes a refusal: a pawn on a legal square would get the message about files too.
 */
export function placementRuleMessage(letter: string, _x: number, y: number): string {
  if (letter === 'p') return y < 3 ? '卒不能退回己方底三行' : '卒未过河前只能在奇数列'
  if (letter === 'P') return y > 6 ? '兵不能退回己方底三行' : '兵未过河前只能在奇数列'
  return refusals[letter] ?? '位置不合法'
}

/** Two pawns that haven't crossed can't stand one behind the other: neither could have got there. */
export function tandemPawnMessage(
  board: Board, letter: string, x: number, y: number, movingFrom?: BoardPoint | null,
): string | null {
  if (letter !== 'P' && letter !== 'p') return null
  const rows = letter === 'P' ? [5, 6] : [3, 4]
  if (!rows.includes(y)) return null
  // The sum of both rows less one gives the other: 5 + 6 - 5 = 6.
  const other = rows[0] + rows[1] - y
  const isMovingAway = movingFrom?.x === x && movingFrom.y === other
  return !isMovingAway && board[other][x] === letter ? tandemPawnMessages[letter] : null
}

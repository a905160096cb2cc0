/*
 * Repairs the generals on a board read from a photo. Surplus ones are thinned to the best placed,
 * one of them may change sides when the other side has none, and a side still without a general
 * gets it on its home point. The reader's confidence figures help to rank the candidates, once
 * they are matched to the board's orientation.
 */
import { copyBoard, type Board } from '@/rules/board'
import { isPlacementLegal } from '@/rules/placement'
import type { BoardPoint } from '@/rules/point'

type General = 'K' | 'k'

const homes = { K: { x: 4, y: 9 }, k: { x: 4, y: 0 } } as const
const otherGeneral = { K: 'k', k: 'K' } as const

/**
 * A reader takes one general for two, or both for the same one: in the end there is one of each, where it may stand.
 * `turned`: the photo was taken from black's side.
 */
export function repairGenerals(seen: Board, confidence: unknown, turned: boolean): Board {
  const board = copyBoard(seen)
  const confidenceAt = confidenceLookup(seen, confidence, turned)
  const placesOf = (letter: General): BoardPoint[] =>
    board.flatMap((row, y) => row.flatMap((piece, x) => (piece === letter ? [{ x, y }] : [])))

  function best(letter: General, places: readonly BoardPoint[]): BoardPoint {
    const home = homes[letter]
    const distance = ({ x, y }: BoardPoint) => Math.abs(x - home.x) + Math.abs(y - home.y)
    const isLegal = ({ x, y }: BoardPoint) => Number(isPlacementLegal(letter, x, y))
    return places.reduce((one, other) => {
      // The first difference that isn't zero decides: legal placement, then confidence, then
      // nearness to home. A legal place at 0.4 thus beats an illegal one at 0.9, and on a full tie
      // the earlier place stays.
      const better = isLegal(other) - isLegal(one) || confidenceAt(other) - confidenceAt(one) || distance(one) - distance(other)
      return better > 0 ? other : one
    })
  }

  for (const letter of ['K', 'k'] as const) {
    const places = placesOf(letter)
    if (places.length < 2) continue
    const kept = best(letter, places)
    // Compared by identity, which works because best returns one of the very objects it was given.
    let extras = places.filter((place) => place !== kept)
    const other = otherGeneral[letter]
    const fitting = placesOf(other).length > 0 ? [] : extras.filter(({ x, y }) => isPlacementLegal(other, x, y))
    if (fitting.length > 0) {
      const recolored = best(other, fitting)
      board[recolored.y][recolored.x] = other
      extras = extras.filter((place) => place !== recolored)
    }
    for (const { x, y } of extras) board[y][x] = ''
  }
  for (const letter of ['k', 'K'] as const) {
    const { x, y } = homes[letter]
    // Any other piece on the home point is overwritten, but not the opposite general, or filling
    // one gap would open another.
    if (placesOf(letter).length === 0 && board[y][x] !== otherGeneral[letter]) board[y][x] = letter
  }
  return board
}

const mostMismatches = 2

/** The figures may come as the board is written or as it was seen; when they fit neither way they say nothing. */
function confidenceLookup(board: Board, matrix: unknown, turned: boolean): (place: BoardPoint) => number {
  const none = () => 0
  if (!Array.isArray(matrix) || matrix.length !== 10) return none
  const rows = matrix.map((row: unknown) => (Array.isArray(row) ? row.map(Number) : []))
  if (!rows.every((row) => row.length === 9 && row.every(Number.isFinite))) return none
  const reversed = rows.map((row) => row.slice().reverse()).reverse()
  // Counts the squares where board and figures disagree: a piece without a positive figure, or a
  // positive figure on an empty square.
  const mismatches = (figures: number[][]) => board.reduce((sum, row, y) => sum + row.filter((piece, x) => (piece !== '') !== figures[y][x] > 0).length, 0)
  const [first, second] = turned ? [reversed, rows] : [rows, reversed]
  // turned just picks the favourite. The other orientation needs strictly fewer mismatches, so 2
  // against 2 keeps the first.
  const figures = mismatches(second) < mismatches(first) ? second : first
  return mismatches(figures) > mostMismatches ? none : ({ x, y }) => figures[y][x]
}

import type { RowBoard } from '@/rules/board'
import { formatFenBoard, parseFenBoard } from '@/rules/fen'
import { isPlacementLegal } from '@/rules/placement'
import type { BoardPoint } from '@/rules/point'

export type Perspective = 'w' | 'b'

export interface RepairedBoard {
  boardPart: string
  removed: number
  recolored: number
  added: number
}

type General = 'K' | 'k'

const homes = { K: { x: 4, y: 9 }, k: { x: 4, y: 0 } } as const
const otherGeneral = { K: 'k', k: 'K' } as const
const rowText = /^[1-9kabnrcp]+$/i

function isWellFormed(boardPart: string): boolean {
  const rows = boardPart.split('/')
  const lengthOf = (row: string) => [...row].reduce((sum, one) => sum + (Number(one) || 1), 0)
  return rows.length === 10 && rows.every((row) => rowText.test(row) && lengthOf(row) === 9)
}

/** A reader takes one general for two, or both for the same one: in the end there is one of each, where it may stand. */
export function repairRecognizedGenerals(text: string, confidence: unknown, perspective: Perspective = 'w'): RepairedBoard {
  const boardPart = text.trim()
  const counts = { removed: 0, recolored: 0, added: 0 }
  if (!isWellFormed(boardPart)) return { boardPart, ...counts }
  const board = parseFenBoard(boardPart)
  const confidenceAt = confidenceLookup(board, confidence, perspective)
  const placesOf = (letter: General): BoardPoint[] =>
    board.flatMap((row, y) => row.flatMap((piece, x) => (piece === letter ? [{ x, y }] : [])))

  function best(letter: General, places: readonly BoardPoint[]): BoardPoint {
    const home = homes[letter]
    const distance = ({ x, y }: BoardPoint) => Math.abs(x - home.x) + Math.abs(y - home.y)
    const isLegal = ({ x, y }: BoardPoint) => Number(isPlacementLegal(letter, x, y))
    return places.reduce((one, other) => {
      const better = isLegal(other) - isLegal(one) || confidenceAt(other) - confidenceAt(one) || distance(one) - distance(other)
      return better > 0 ? other : one
    })
  }

  for (const letter of ['K', 'k'] as const) {
    const places = placesOf(letter)
    if (places.length < 2) continue
    const kept = best(letter, places)
    let extras = places.filter((place) => place !== kept)
    const other = otherGeneral[letter]
    const fitting = placesOf(other).length > 0 ? [] : extras.filter(({ x, y }) => isPlacementLegal(other, x, y))
    if (fitting.length > 0) {
      const turned = best(other, fitting)
      board[turned.y][turned.x] = other
      counts.recolored += 1
      extras = extras.filter((place) => place !== turned)
    }
    for (const { x, y } of extras) board[y][x] = ''
    counts.removed += extras.length
  }
  for (const letter of ['k', 'K'] as const) {
    const { x, y } = homes[letter]
    if (placesOf(letter).length > 0 || board[y][x] === otherGeneral[letter]) continue
    board[y][x] = letter
    counts.added += 1
  }
  return { boardPart: Object.values(counts).some(Boolean) ? formatFenBoard(board) : boardPart, ...counts }
}

const mostMismatches = 2

/** The figures may come as the board is written or as it was seen; when they fit neither way they say nothing. */
function confidenceLookup(board: RowBoard, matrix: unknown, perspective: Perspective): (place: BoardPoint) => number {
  const none = () => 0
  if (!Array.isArray(matrix) || matrix.length !== 10) return none
  const rows = matrix.map((row: unknown) => (Array.isArray(row) ? row.map(Number) : []))
  if (!rows.every((row) => row.length === 9 && row.every(Number.isFinite))) return none
  const turned = rows.map((row) => row.slice().reverse()).reverse()
  const mismatches = (figures: number[][]) => board.reduce((sum, row, y) => sum + row.filter((piece, x) => (piece !== '') !== figures[y][x] > 0).length, 0)
  const [first, second] = perspective === 'b' ? [turned, rows] : [rows, turned]
  const figures = mismatches(second) < mismatches(first) ? second : first
  return mismatches(figures) > mostMismatches ? none : ({ x, y }) => figures[y][x]
}

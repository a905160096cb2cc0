import { pieceSide, rotateBoard, type RowBoard } from '@/rules/board'
import { formatFenBoard } from '@/rules/fen'
import { isPlacementLegal } from '@/rules/placement'
import { findGrid, gridAt } from './grid'
import { boardLens, type Lens, type Spot } from './lens'
import { inkSpots, letters, levelInk, likeness, type Letter } from './letters'
import { shadesOf, type Picture, type Shades } from './picture'

export interface BoardReading {
  /** Board part, red at the bottom; "" when no piece was found. */
  board: string
  /** The photo shows black at the bottom. */
  turned: boolean
  /** By row and file of `board`: how sure each piece is, 0 for none. */
  confidence: number[][]
}

/** How pieces stand on their points, in cells: where the middle of the letter lies, and how far it reaches. */
interface Style {
  /** An empty point is one that carries none of its pieces. */
  letters: readonly Letter[]
  x: number
  y: number
  radius: number
  /** What is less alike is no piece. */
  least: number
  /** Pieces may face either player. */
  faces: readonly ('near' | 'far')[]
}

/** The app's own pieces are drawn a little above their points. */
const ownStyle: Style = { letters: letters.own, x: -0.015, y: -0.084, radius: 0.278, least: 0.66, faces: ['near'] }
const otherStyles: readonly Style[] = [0, -0.05].flatMap((y) =>
  [0.22, 0.25, 0.28, 0.31, 0.35].map((radius): Style => ({ letters: letters.others, x: 0, y, radius, least: 0.58, faces: ['near', 'far'] })),
)

const clearEnough = 0.4
/** Nobody loses his general, and no game is left with fewer pieces. */
const fewest = 2

/** Null when the board can't be found: somebody has to show its corners. */
export function readBoard(picture: Picture, corners?: readonly Spot[]): BoardReading | null {
  const shades = shadesOf(picture)
  const grid = corners ? gridAt(shades, corners) : findGrid(shades)
  if (!grid || (!corners && grid.clarity < clearEnough)) return null
  const lens = boardLens(grid.corners)
  const own = readPieces(picture, shades, lens, ownStyle)
  if (own.isSure) return readingOf(own.points)
  const others = otherStyles.map((style) => readPieces(picture, shades, lens, style))
  const best = others.reduce((one, other) => (other.worth > one.worth ? other : one))
  if (countPieces(best.points) < fewest && !corners) return null
  return readingOf(best.points)
}

interface Point {
  piece: string
  likeness: number
}

interface Reading {
  points: Point[][]
  worth: number
  isSure: boolean
}

const countPieces = (points: Point[][]): number => points.flat().filter(({ piece }) => piece).length

const nudges = [-0.03, 0, 0.03]

function readPieces(picture: Picture, shades: Shades, lens: Lens, style: Style): Reading {
  const points = Array.from({ length: 10 }, (_, row) => Array.from({ length: 9 }, (__, file) => readPoint(picture, shades, lens, style, file, row)))
  const all = points.flat()
  const worth = all.reduce((sum, point) => sum + Math.max(0, point.likeness - style.least), 0)
  // Between what is a piece for certain and what is none there is nothing on a board that is known.
  const isSure = countPieces(points) >= fewest && all.every((point) => point.likeness > style.least || point.likeness < style.least - 0.08)
  return { points, worth, isSure }
}

function readPoint(picture: Picture, shades: Shades, lens: Lens, { letters: known, least, faces, ...style }: Style, file: number, row: number): Point {
  let best: { likeness: number; letter?: Letter } = { likeness: 0 }
  for (const right of nudges) {
    for (const down of nudges) {
      const middle = { x: file + style.x + right, y: row + style.y + down }
      const seen = inkSpots.map(({ x, y }) => {
        const spot = lens(middle.x + x * style.radius, middle.y + y * style.radius)
        return 255 - shadeAt(shades, spot)
      })
      const { ink, strength } = levelInk(Float32Array.from(seen))
      if (strength < faintest) continue
      for (const face of faces) {
        const upright = face === 'near' ? ink : ink.slice().reverse()
        for (const letter of known) {
          const found = likeness(upright, letter.ink)
          if (found > best.likeness) best = { likeness: found, letter }
        }
      }
    }
  }
  const { letter } = best
  if (!letter || best.likeness < least) return { piece: '', likeness: best.likeness }
  const [first = '', second] = letter.pieces
  const piece = second && isRed(picture, lens, style, file, row) ? second : first
  return { piece, likeness: piece ? best.likeness : 0 }
}

/** Grain and shadow are no letters. */
const faintest = 8

function shadeAt({ width, height, data }: Shades, { x, y }: Spot): number {
  const [right, down] = [Math.max(0, Math.min(width - 1.01, x)), Math.max(0, Math.min(height - 1.01, y))]
  const [left, top] = [Math.floor(right), Math.floor(down)]
  const [part, below] = [right - left, down - top]
  const at = top * width + left
  const upper = data[at]! * (1 - part) + data[at + 1]! * part
  const lower = data[at + width]! * (1 - part) + data[at + width + 1]! * part
  return upper * (1 - below) + lower * below
}

/** Whether the ink is redder than what it stands on. */
function isRed({ width, height, data }: Picture, lens: Lens, style: Pick<Style, 'x' | 'y' | 'radius'>, file: number, row: number): boolean {
  const pixels = inkSpots.flatMap(({ x, y }) => {
    const spot = lens(file + style.x + x * style.radius, row + style.y + y * style.radius)
    const [left, top] = [Math.round(spot.x), Math.round(spot.y)]
    if (left < 0 || top < 0 || left >= width || top >= height) return []
    const [red = 0, green = 0, blue = 0] = data.subarray(4 * (top * width + left))
    return [{ shade: red + 3 * green + blue, redness: (red - green) / (red + green + 80) }]
  })
  pixels.sort((a, b) => a.shade - b.shade)
  const redness = (some: typeof pixels): number => some.reduce((sum, one) => sum + one.redness, 0) / (some.length || 1)
  const part = Math.floor(pixels.length / 5)
  return redness(pixels.slice(0, part)) - redness(pixels.slice(-2 * part)) > 0.15
}

function readingOf(points: Point[][]): BoardReading {
  const seen: RowBoard = points.map((row) => row.map(({ piece }) => piece))
  const other = rotateBoard(seen)
  const turned = fitness(other) > fitness(seen)
  const board = turned ? other : seen
  const sure = points.map((row) => row.map(({ piece, likeness: sureness }) => (piece ? Math.round(100 * sureness) / 100 : 0)))
  return {
    board: countPieces(points) ? formatFenBoard(board) : '', turned,
    confidence: turned ? sure.map((row) => row.reverse()).reverse() : sure,
  }
}

/** Pieces that may stand where they do speak for the side that the board is seen from; else that red stands below. */
function fitness(board: RowBoard): number {
  return board.reduce((sum, row, y) => row.reduce((all, piece, x) => {
    if (!piece) return all
    const isHome = pieceSide(piece) === (y > 4 ? 'red' : 'black')
    return all + (isPlacementLegal(piece, x, y) ? 10 : 0) + (isHome ? 1 : 0)
  }, sum), 0)
}

import { pieceSide, rotateBoard, type RowBoard } from '@/rules/board'
import { formatFenBoard } from '@/rules/fen'
import { isPlacementLegal } from '@/rules/placement'
import { findGrid, gridAt } from './grid'
import { boardLens, cellOf, type Lens, type Spot } from './lens'
import { alphabets, inkSpots, levelInk, type Alphabet, type Match } from './letters'
import { shadesOf, smoothed, type Picture, type Shades } from './picture'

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
  letters: Alphabet
  x: number
  y: number
  radius: number
  /** What is less alike is no piece. */
  least: number
  /** No piece stands where it never can. Of other boards that says whether they are one. */
  isLawful?: boolean
}

/** The app's own pieces are drawn a little above their points. */
const ownStyle: Style = { letters: alphabets.own, x: -0.015, y: -0.084, radius: 0.278, least: 0.58, isLawful: true }
const otherStyles: readonly Style[] = [alphabets.others, alphabets.white].flatMap((known) => [0, -0.05].flatMap((y) =>
  [0.22, 0.25, 0.28, 0.31, 0.35].map((radius): Style => ({ letters: known, x: 0, y, radius, least: 0.58 })),
))

const clearEnough = 0.4
/** Between corners that somebody has shown. */
const clearEnoughShown = 0.3
/** How alike the app's own letters are at least that nothing covers. */
const certain = 0.66
const mostCovered = 2
/** So many clear letters speak for themselves, even when a general is covered. */
const enough = 10
/** Nobody loses his general, and no game is left with fewer pieces. */
const fewest = 2

/** Null when the board can't be found: somebody has to show its corners. */
export function readBoard(picture: Picture, corners?: readonly Spot[]): BoardReading | null {
  const shades = shadesOf(picture)
  const grid = corners ? gridAt(shades, corners) : findGrid(shades)
  if (!grid || grid.clarity < (corners ? clearEnoughShown : clearEnough)) return null
  const lens = boardLens(grid.corners)
  const own = readPieces(picture, shades, lens, ownStyle, printed)
  if (own.isSure) return readingOf(own.points)
  const smooth = smoothed(shades, Math.round(cellOf(grid.corners) / 40))
  const guesses = otherStyles.map((style) => ({ style, worth: readPieces(picture, smooth, lens, style, glance).worth }))
  const { style } = guesses.reduce((one, other) => (other.worth > one.worth ? other : one))
  const best = readPieces(picture, smooth, lens, style, laidDown)
  if (countPieces(best.points) < fewest && !corners) return null
  const upright = uprightBoard(best.points)
  return isLikely(upright.board) ? readingOf(best.points, upright) : null
}

/** Hardly a piece stands where it never can: what looks like that is no board. */
function isLikely(board: RowBoard): boolean {
  const pieces = board.flatMap((row, y) => row.flatMap((piece, x) => (piece ? [isPlacementLegal(piece, x, y)] : [])))
  return pieces.filter((stands) => !stands).length <= pieces.length / 4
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

/** Where a letter is looked for, in cells; `turn` in radians. */
interface Place {
  x: number
  y: number
  radius: number
  turn: number
}

/** How far from its point a letter is looked for: first in some places, then ever closer around the best. */
interface Search {
  nudges: readonly number[]
  steps: readonly Place[]
}

const glance: Search = { nudges: [0], steps: [] }
const printed: Search = { nudges: [-0.03, 0, 0.03], steps: [] }
/** Hands put pieces down beside their points, and a little turned. */
const laidDown: Search = {
  nudges: [-0.08, -0.04, 0, 0.04, 0.08], steps: [{ x: 0.02, y: 0.02, radius: 0.03, turn: 0.1 }, { x: 0.02, y: 0.02, radius: 0.01, turn: 0.06 }],
}

function readPieces(picture: Picture, shades: Shades, lens: Lens, style: Style, search: Search): Reading {
  const points = Array.from({ length: 10 }, (_, row) => Array.from({ length: 9 }, (__, file) => readPoint(picture, shades, lens, style, search, file, row)))
  const all = points.flat()
  const worth = all.reduce((sum, point) => sum + Math.max(0, point.likeness - style.least), 0)
  // Between what is a piece for certain and what is none there is little on a board that is known: what arrows cover.
  const pieces = all.filter(({ piece }) => piece)
  const clear = pieces.filter((point) => point.likeness >= certain)
  const hasGenerals = ['K', 'k'].every((general) => clear.some(({ piece }) => piece === general))
  const isSure = (hasGenerals || clear.length >= enough) && pieces.length - clear.length <= mostCovered
  return { points, worth, isSure }
}

/** Whichever way the board is turned. */
function canStand(pieces: string, file: number, row: number): boolean {
  return [...pieces].some((piece) => isPlacementLegal(piece, file, row) || isPlacementLegal(piece, 8 - file, 9 - row))
}

interface Found extends Match {
  place: Place
}

function readPoint(picture: Picture, shades: Shades, lens: Lens, style: Style, { nudges, steps }: Search, file: number, row: number): Point {
  const middle: Place = { x: file + style.x, y: row + style.y, radius: style.radius, turn: 0 }
  const mayBe = (pieces: string): boolean => !style.isLawful || canStand(pieces, file, row)
  let best: Found = { place: middle, likeness: 0 }
  const tryPlace = (place: Place): void => {
    const found = look(shades, lens, style, place, mayBe)
    if (found.likeness > best.likeness) best = { ...found, place }
  }
  for (const right of nudges) for (const down of nudges) tryPlace({ ...middle, x: middle.x + right, y: middle.y + down })
  for (const step of steps) {
    for (const name of ['x', 'y', 'radius', 'turn'] as const) {
      const { place } = best
      for (const way of [-1, 1]) tryPlace({ ...place, [name]: place[name] + way * step[name] })
    }
  }
  const { letter, place } = best
  if (!letter || best.likeness < style.least) return { piece: '', likeness: best.likeness }
  const [first = '', second] = letter.pieces
  const piece = second && isRed(picture, lens, place) ? second : first
  return { piece, likeness: piece ? best.likeness : 0 }
}

/** Of the last look: a photo takes thousands of them. */
const seen = new Float32Array(inkSpots.length)

function look(shades: Shades, lens: Lens, style: Style, { x, y, radius, turn }: Place, mayBe: (pieces: string) => boolean): Match {
  const [cos, sin] = [Math.cos(turn) * radius, Math.sin(turn) * radius]
  for (let at = 0; at < seen.length; at++) {
    const spot = inkSpots[at]!
    seen[at] = 255 - shadeAt(shades, lens(x + spot.x * cos - spot.y * sin, y + spot.x * sin + spot.y * cos))
  }
  return levelInk(seen) < faintest ? { likeness: 0 } : style.letters.find(seen, mayBe)
}

/** Grain and shadow are no letters. */
const faintest = 8

function shadeAt({ width, height, data }: Shades, { x, y }: Readonly<Spot>): number {
  const right = Math.max(0, Math.min(width - 1.01, x))
  const down = Math.max(0, Math.min(height - 1.01, y))
  const left = Math.floor(right)
  const top = Math.floor(down)
  const part = right - left
  const below = down - top
  const at = top * width + left
  const upper = data[at]! * (1 - part) + data[at + 1]! * part
  const lower = data[at + width]! * (1 - part) + data[at + width + 1]! * part
  return upper * (1 - below) + lower * below
}

/** Whether the ink is redder than what it stands on. */
function isRed({ width, height, data }: Picture, lens: Lens, place: Place): boolean {
  const pixels = inkSpots.flatMap(({ x, y }) => {
    const spot = lens(place.x + x * place.radius, place.y + y * place.radius)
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

/** Red at the bottom. */
function uprightBoard(points: Point[][]): { board: RowBoard; turned: boolean } {
  const seen: RowBoard = points.map((row) => row.map(({ piece }) => piece))
  const other = rotateBoard(seen)
  const turned = fitness(other) > fitness(seen)
  return { board: turned ? other : seen, turned }
}

function readingOf(points: Point[][], { board, turned } = uprightBoard(points)): BoardReading {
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

import { pieceOrder } from '@/rules/endings/material-code'
import { fileOf, offsetSquare, rankOf, squareCount } from '@/rules/judge/squares'
import { isPlacementLegal } from '@/rules/placement'

// Each side numbers the squares from its own back rank, so that both armies move by the same tables.

/** An army's pieces in their order, the general before them. */
export const kindLetters = `K${pieceOrder}`
export const cannonKind = kindLetters.indexOf('C')
/** How a general threatens the other: along the file. */
export const facingKind = kindLetters.length

const squares = Array.from({ length: squareCount }, (_, square) => square)

export function squaresOf(letter: string): number[] {
  return squares.filter((square) => isPlacementLegal(letter, fileOf(square), 9 - rankOf(square)))
}

/** The square as the other side numbers it. */
export function turnedSquare(square: number): number {
  return fileOf(square) + 9 * (9 - rankOf(square))
}

export function mirroredSquare(square: number): number {
  return square + 8 - 2 * fileOf(square)
}

/** Sets of squares are three words of 32 bits. */
export function addSquare(words: Int32Array, at: number, square: number): void {
  words[at + (square >> 5)]! |= 1 << (square & 31)
}

function pieceReaches(letter: string, from: number, to: number): boolean {
  const files = Math.abs(fileOf(to) - fileOf(from))
  const ranks = rankOf(to) - rankOf(from)
  const height = Math.abs(ranks)
  switch (letter) {
    case 'K': return files + height === 1
    case 'A': return files === 1 && height === 1
    case 'B': return files === 2 && height === 2
    case 'N': return files * height === 2
    case 'P': return files + height === 1 && (ranks === 1 || (files === 1 && rankOf(from) > 4))
    default: return (files === 0) !== (height === 0)
  }
}

function standsBetween(from: number, to: number): number[] {
  const files = fileOf(to) - fileOf(from)
  const ranks = rankOf(to) - rankOf(from)
  const width = Math.abs(files)
  const height = Math.abs(ranks)
  if (width * height === 2) return [offsetSquare(from, Math.trunc(files / 2), Math.trunc(ranks / 2))]
  if (width > 0 && height > 0 && width !== height) return []
  return Array.from({ length: Math.max(width, height) - 1 }, (_, step) =>
    offsetSquare(from, Math.sign(files) * (step + 1), Math.sign(ranks) * (step + 1)))
}

// By pair: 90 × from + to.
const pairs = squareCount * squareCount
/** Whether a piece gets there on an empty board, by kind × 8100 + pair. */
export const reaches = new Uint8Array((facingKind + 1) * pairs)
/** What stands in its way there, or is jumped over by a cannon. */
export const between = new Int32Array(3 * pairs)
/** The same with both ends. */
export const paths = new Int32Array(3 * pairs)

for (const from of squares) {
  for (const to of squares) {
    const pair = from * squareCount + to
    for (const square of from === to ? [] : standsBetween(from, to)) addSquare(between, 3 * pair, square)
    paths.set(between.subarray(3 * pair, 3 * pair + 3), 3 * pair)
    addSquare(paths, 3 * pair, from)
    addSquare(paths, 3 * pair, to)
  }
}
for (const [kind, letter] of [...kindLetters].entries()) {
  const places = squaresOf(letter)
  for (const from of places) {
    for (const to of places) if (from !== to && pieceReaches(letter, from, to)) reaches[kind * pairs + from * squareCount + to] = 1
  }
}
for (const from of squaresOf('K')) {
  for (let to = from + 9; to < squareCount; to += 9) reaches[facingKind * pairs + from * squareCount + to] = 1
}

import { readFileSync } from 'node:fs'
import path from 'node:path'
import { PNG } from 'pngjs'
import { letterSize, otherFonts, otherPieces, ownPieces } from './letter-sheet'

/** Ink in the round middle of a piece: its mean is 0 and its length 1, so that two can be compared whatever the light. */
export type Ink = Float32Array

export interface Letter {
  /** The pieces that may carry it. */
  pieces: string
  ink: Ink
}

/** The places of a letter's square that lie in the circle which touches its sides, from -1 to 1. */
export const inkSpots = Array.from({ length: letterSize ** 2 }, (_, at) => ({
  x: ((at % letterSize) + 0.5) / (letterSize / 2) - 1, y: (Math.floor(at / letterSize) + 0.5) / (letterSize / 2) - 1, at,
})).filter(({ x, y }) => x * x + y * y < 1)

/** Answers how strong the ink was before, too. */
export function levelInk(ink: Float32Array): { ink: Ink; strength: number } {
  const mean = ink.reduce((sum, one) => sum + one, 0) / ink.length
  const length = Math.hypot(...ink.map((one) => one - mean))
  return { ink: ink.map((one) => (one - mean) / (length || 1)), strength: length / Math.sqrt(ink.length) }
}

export function likeness(one: Ink, other: Ink): number {
  let sum = 0
  for (let at = 0; at < one.length; at++) sum += one[at]! * other[at]!
  return sum
}

function readLetters(): { own: Letter[]; others: Letter[] } {
  const sheet = PNG.sync.read(readFileSync(path.join(import.meta.dirname, 'letters.png')))
  const read = (column: number, row: number, pieces: string): Letter => {
    const ink = inkSpots.map(({ at }) => {
      const [x, y] = [column * letterSize + (at % letterSize), row * letterSize + Math.floor(at / letterSize)]
      return sheet.data[4 * (y * sheet.width + x)]!
    })
    return { pieces, ink: levelInk(Float32Array.from(ink)).ink }
  }
  return {
    own: ownPieces.map((piece, column) => read(column, 0, piece)),
    others: otherFonts.flatMap((_, row) => otherPieces.map(([, pieces], column) => read(column, row + 1, pieces))),
  }
}

export const letters = readLetters()

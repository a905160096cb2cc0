import { readFileSync } from 'node:fs'
import path from 'node:path'
import { PNG } from 'pngjs'
import { letterSize, otherFonts, otherPieces, ownPieces } from './letter-sheet'

/** Ink in the round middle of a piece: its mean is 0 and its length 1, so that two can be compared whatever the light. */
export type Ink = Float32Array

export interface Letter {
  /** The pieces that may carry it; "" for the lines of an empty point. */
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

/** The lines that meet in an empty point look much like a letter, too: inside, at each edge, in each corner, in the palaces. */
function crossings(): Letter[] {
  const [up, right, down, left] = [[0, -1], [1, 0], [0, 1], [-1, 0]] as const
  const [a, b, c, d] = [[-1, -1], [1, -1], [1, 1], [-1, 1]] as const
  const cross = [up, right, down, left]
  const shapes = [
    cross, [right, down, left], [up, right, left], [up, right, down], [up, down, left], [right, down], [down, left], [up, right], [up, left],
    [...cross, a, b, c, d], ...[a, b, c, d].map((slant) => [...cross, slant]),
    [right, down, left, c], [right, down, left, d], [up, right, left, a], [up, right, left, b],
  ]
  return shapes.flatMap((lines) =>
    [0.05, 0.1].map((width): Letter => {
      const ink = inkSpots.map(({ x, y }) => {
        const isLined = lines.some(([toRight, toDown]) => {
          const length = Math.hypot(toRight, toDown)
          return x * toRight + y * toDown > -width * length && Math.abs(x * toDown - y * toRight) < width * length
        })
        return isLined ? 1 : 0
      })
      return { pieces: '', ink: levelInk(Float32Array.from(ink)).ink }
    }),
  )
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
    others: [...crossings(), ...otherFonts.flatMap((_, row) => otherPieces.map(([, pieces], column) => read(column, row + 1, pieces)))],
  }
}

const printed = readLetters()

export const letters = {
  ...printed,
  /** On coloured pieces; the board's lines stay dark. */
  white: printed.others.map(({ pieces, ink }): Letter => ({ pieces, ink: pieces ? ink.map((one) => -one) : ink })),
}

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

export interface Match {
  letter?: Letter
  /** From 0 to 1. */
  likeness: number
}

/** The places of a letter's square that lie in the circle which touches its sides, from -1 to 1. */
export const inkSpots = Array.from({ length: letterSize ** 2 }, (_, at) => ({
  x: ((at % letterSize) + 0.5) / (letterSize / 2) - 1, y: (Math.floor(at / letterSize) + 0.5) / (letterSize / 2) - 1, at,
})).filter(({ x, y }) => x * x + y * y < 1)

/** Makes ink of how dark the spots are, and answers how strong it was. */
export function levelInk(shades: Float32Array): number {
  let sum = 0
  for (const one of shades) sum += one
  const mean = sum / shades.length
  let squares = 0
  for (const one of shades) squares += (one - mean) * (one - mean)
  const length = Math.sqrt(squares)
  for (let at = 0; at < shades.length; at++) shades[at] = (shades[at]! - mean) / (length || 1)
  return length / Math.sqrt(shades.length)
}

function letterOf(pieces: string, shades: number[]): Letter {
  const ink = Float32Array.from(shades)
  levelInk(ink)
  return { pieces, ink }
}

/** Letters that an ink is compared with: most of a photo's time goes here. */
export class Alphabet {
  private readonly letters: readonly Letter[]
  /** Of all letters, one after the other. */
  private readonly inks: Float32Array
  private readonly alike: Float64Array

  constructor(letters: readonly Letter[]) {
    const places = Math.ceil(letters.length / 4) * 4
    this.letters = letters
    this.inks = new Float32Array(places * inkSpots.length)
    this.alike = new Float64Array(places)
    for (const [index, { ink }] of letters.entries()) this.inks.set(ink, index * inkSpots.length)
  }

  /** The letter that it is most like, of those whose pieces may be meant. */
  find(ink: Ink, mayBe: (pieces: string) => boolean): Match {
    this.compare(ink)
    let best = -1
    let likeness = 0
    for (let index = 0; index < this.letters.length; index++) {
      if (this.alike[index]! <= likeness || !mayBe(this.letters[index]!.pieces)) continue
      best = index
      likeness = this.alike[index]!
    }
    return { letter: this.letters[best], likeness }
  }

  /** Four sums take hardly longer than one. */
  private compare(ink: Ink): void {
    const { inks, alike } = this
    const length = inkSpots.length
    for (let first = 0; first < alike.length; first += 4) {
      let [a, b, c, d] = [0, 0, 0, 0]
      for (let at = 0, from = first * length; at < length; at++, from++) {
        const one = ink[at]!
        a += one * inks[from]!
        b += one * inks[from + length]!
        c += one * inks[from + 2 * length]!
        d += one * inks[from + 3 * length]!
      }
      alike[first] = a
      alike[first + 1] = b
      alike[first + 2] = c
      alike[first + 3] = d
    }
  }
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
      const shades = inkSpots.map(({ x, y }) => {
        const isLined = lines.some(([toRight, toDown]) => {
          const length = Math.hypot(toRight, toDown)
          return x * toRight + y * toDown > -width * length && Math.abs(x * toDown - y * toRight) < width * length
        })
        return isLined ? 1 : 0
      })
      return letterOf('', shades)
    }),
  )
}

function readLetters(): { own: Letter[]; others: Letter[] } {
  const sheet = PNG.sync.read(readFileSync(path.join(import.meta.dirname, 'letters.png')))
  const read = (column: number, row: number, pieces: string): Letter => {
    const shades = inkSpots.map(({ at }) => {
      const [x, y] = [column * letterSize + (at % letterSize), row * letterSize + Math.floor(at / letterSize)]
      return sheet.data[4 * (y * sheet.width + x)]!
    })
    return letterOf(pieces, shades)
  }
  const others = otherFonts.flatMap((_, row) => otherPieces.map(([, pieces], column) => read(column, row + 1, pieces)))
  const turned = others.map((letter): Letter => ({ ...letter, ink: letter.ink.slice().reverse() }))
  // Other pieces may face either player.
  return { own: ownPieces.map((piece, column) => read(column, 0, piece)), others: [...crossings(), ...others, ...turned] }
}

const printed = readLetters()

export const alphabets = {
  own: new Alphabet(printed.own),
  others: new Alphabet(printed.others),
  /** On coloured pieces; the board's lines stay dark. */
  white: new Alphabet(printed.others.map(({ pieces, ink }): Letter => ({ pieces, ink: pieces ? ink.map((one) => -one) : ink }))),
}

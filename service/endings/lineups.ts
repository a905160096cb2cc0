import { squareCount } from '@/rules/judge/squares'
import { kindLetters, mirroredSquare, squaresOf } from './reach'

/**
 * Every way in which a general and his pieces can stand, by number. Those from `half` on are mirror images of others.
 * Plain records of shared memory, so that threads can pass them on.
 */
export interface Lineups {
  /** Without the general, in the order of `pieceOrder`. */
  letters: string
  kinds: Uint8Array
  size: number
  half: number
  /** Of each line-up, the general first. */
  squares: Uint8Array
  mirror: Uint32Array
  /** Numbers by the key of the squares, -1 where nothing can stand so. */
  ids: Int32Array
}

interface SharedType<T> {
  new (buffer: SharedArrayBuffer): T
  BYTES_PER_ELEMENT: number
}

export function sharedMemory<T>(type: SharedType<T>, length: number): T {
  return new type(new SharedArrayBuffer(length * type.BYTES_PER_ELEMENT))
}

export const places = [...kindLetters].map(squaresOf)
const numbers = places.map((squares) => Uint8Array.from({ length: squareCount }, (_, square) => Math.max(0, squares.indexOf(square))))
const pawn = kindLetters.indexOf('P')
const ownHalf = 5 * 9

/** `keyOf` tells no more apart. */
export const mostAlike = 3

/** The number of keys: no army has more line-ups. */
export function lineupBound(letters: string): number {
  return [...kindLetters].reduce((product, letter, kind) => {
    const pieces = letter === 'K' ? 1 : letters.split(letter).length - 1
    const count = places[kind]!.length
    return product * [1, count, pairsOf(count), triplesOf(count)][pieces]!
  }, 1)
}

function pairsOf(count: number): number {
  return (count * (count - 1)) / 2
}

function triplesOf(count: number): number {
  return (count * (count - 1) * (count - 2)) / 6
}

/** One number for the squares of a line-up, in which equal pieces may come in any order. */
export function keyOf(kinds: ArrayLike<number>, squares: ArrayLike<number>): number {
  let key = 0
  for (let i = 0; i < kinds.length;) {
    const kind = kinds[i]!
    const number = numbers[kind]!
    const count = places[kind]!.length
    const a = number[squares[i]!]!
    if (kinds[i + 1] !== kind) {
      key = key * count + a
      i += 1
      continue
    }
    const b = number[squares[i + 1]!]!
    if (kinds[i + 2] !== kind) {
      key = key * pairsOf(count) + pairsOf(Math.max(a, b)) + Math.min(a, b)
      i += 2
      continue
    }
    const c = number[squares[i + 2]!]!
    const high = Math.max(a, b, c)
    const low = Math.min(a, b, c)
    key = key * triplesOf(count) + triplesOf(high) + pairsOf(a + b + c - high - low) + low
    i += 3
  }
  return key
}

export function buildLineups(letters: string): Lineups {
  const width = letters.length + 1
  const kinds = sharedMemory(Uint8Array, width)
  kinds.set([...letters].map((letter) => kindLetters.indexOf(letter)), 1)
  const bound = lineupBound(letters)
  const ids = sharedMemory(Int32Array, bound).fill(-1)
  const all = new Uint8Array(bound * width)
  const size = placeAll(kinds, all)

  const keys = new Uint32Array(size)
  const mirrorKeys = new Uint32Array(size)
  const mirrored = new Uint8Array(width)
  for (let at = 0; at < size; at++) {
    for (let i = 0; i < width; i++) mirrored[i] = mirroredSquare(all[at * width + i]!)
    keys[at] = keyOf(kinds, all.subarray(at * width, (at + 1) * width))
    mirrorKeys[at] = keyOf(kinds, mirrored)
  }

  // Of two mirror images the one with the lesser key comes into the first half.
  const squares = sharedMemory(Uint8Array, size * width)
  let id = 0
  let half = 0
  for (const isImage of [false, true]) {
    half = id
    for (let at = 0; at < size; at++) {
      if (keys[at]! > mirrorKeys[at]! !== isImage) continue
      for (let i = 0; i < width; i++) squares[id * width + i] = all[at * width + i]!
      ids[keys[at]!] = id++
    }
  }
  const mirror = sharedMemory(Uint32Array, size)
  for (let at = 0; at < size; at++) mirror[ids[keys[at]!]!] = ids[mirrorKeys[at]!]!
  return { letters, kinds, size, half, squares, mirror, ids }
}

function placeAll(kinds: Uint8Array, all: Uint8Array): number {
  const width = kinds.length
  const lineup = new Uint8Array(width)
  let count = 0
  const isFree = (at: number, square: number): boolean => {
    for (let i = 0; i < at; i++) {
      if (lineup[i] === square) return false
      // Pawns of one file pass each other only beyond the river.
      if (kinds[at] === pawn && kinds[i] === pawn && square < ownHalf && lineup[i] === square - 9) return false
    }
    return true
  }
  const place = (at: number): void => {
    if (at === width) {
      all.set(lineup, width * count++)
      return
    }
    for (const square of places[kinds[at]!]!) {
      if ((kinds[at - 1] === kinds[at] && square <= lineup[at - 1]!) || !isFree(at, square)) continue
      lineup[at] = square
      place(at + 1)
    }
  }
  place(0)
  return count
}

import type { Side } from '../board'
import { iccsFiles } from '../move-text'

// Squares of the judge board are numbered rank by rank from red's back rank: a0 is 0, i0 is 8, i9 is 89.

export const squareCount = 90

export const red = 0
export const black = 1

export function otherSideCode(side: number): number {
  return side ^ 1
}

export function sideNameOf(side: number): Side {
  return side === red ? 'red' : 'black'
}

export const chariot = 1
export const horse = 2
export const elephant = 3
export const advisor = 4
export const general = 5
export const cannon = 6
export const pawn = 7

const kindLetters = '.rnbakcp'

/** A piece code is its kind plus 8 for black; 0 is an empty square. */
export function kindOf(piece: number): number {
  return piece & 7
}

export function sideOf(piece: number): number {
  return piece >> 3
}

export function pieceOfLetter(letter: string): number {
  const lower = letter.toLowerCase()
  const kind = lower.length === 1 ? kindLetters.indexOf(lower) : 0
  if (kind <= 0) return 0
  return letter === lower ? kind | 8 : kind
}

export function letterOfPiece(piece: number): string {
  const letter = kindLetters.charAt(kindOf(piece))
  return sideOf(piece) === red ? letter.toUpperCase() : letter
}

export function fileOf(square: number): number {
  return square % 9
}

export function rankOf(square: number): number {
  return Math.floor(square / 9)
}

export function squareName(square: number): string {
  return iccsFiles.charAt(fileOf(square)) + rankOf(square)
}

/** The square some files and ranks away, -1 when that is off the board. */
export function offsetSquare(square: number, files: number, ranks: number): number {
  const file = fileOf(square) + files
  const rank = rankOf(square) + ranks
  return file >= 0 && file <= 8 && rank >= 0 && rank <= 9 ? rank * 9 + file : -1
}

export function inPalace(square: number, side: number): boolean {
  const file = fileOf(square)
  const rank = rankOf(square)
  return file >= 3 && file <= 5 && (side === red ? rank <= 2 : rank >= 7)
}

export function onOwnHalf(square: number, side: number): boolean {
  return side === red ? square < 45 : square >= 45
}

/*
 * Converts moves between coordinate text (h2e2), digit text (7747) and board points. The parsers
 * trim and lower-case their input, test it against a pattern and cut it into two points; the
 * formatters go back from points to text. Digits are the common form: normalizeIccsMove and
 * mirrorMove first go through toDigitMove, so they take whatever it takes. Without a match the
 * parsers give null, while the converters fall back to an empty string, the bare digits or the
 * trimmed input.
 */
import { turnPoint, type BoardPoint } from './point'

export interface MovePoints {
  from: BoardPoint
  to: BoardPoint
}

/** Records and replies bring moves as text or, without their leading zeros, as numbers. */
export type MoveInput = string | number | null | undefined

export const iccsFiles = 'abcdefghi'

const iccsMove = /^[a-i]\d[a-i]\d$/
/**
 * The first digit of a pair is a file and stops at 8, so 9747 is no move; the second is a row and
 * may be 9.
 */
const digitMove = /^[0-8]\d[0-8]\d$/

function trimmedText(move: MoveInput): string {
  return String(move ?? '').trim()
}

function iccsPoint(text: string): BoardPoint {
  // Ranks count up from red's edge while rows count down from black's, so h2 gives x 7 and y 9 - 2
  // = 7.
  return { x: iccsFiles.indexOf(text[0]), y: 9 - Number(text[1]) }
}

function digitPoint(text: string): BoardPoint {
  return { x: Number(text[0]), y: Number(text[1]) }
}

export function joinStep4(x1: number, y1: number, x2: number, y2: number): string {
  return `${x1}${y1}${x2}${y2}`
}

/** The four numbers of a text that is exactly a digit move. */
export function parseStep4(text: string): [x1: number, y1: number, x2: number, y2: number] | null {
  return digitMove.test(text) ? [Number(text[0]), Number(text[1]), Number(text[2]), Number(text[3])] : null
}

export function formatDigitMove({ from, to }: MovePoints): string {
  return joinStep4(from.x, from.y, to.x, to.y)
}

/** Characters after the fourth are ignored. */
export function parseIccsMove(move: string | null | undefined): MovePoints | null {
  return parseMoveCoordsOf(trimmedText(move).slice(0, 4).toLowerCase(), iccsMove)
}

/** The points of a text that is exactly a coordinate or a digit move. */
export function parseMoveCoords(move: string | null | undefined): MovePoints | null {
  const text = trimmedText(move).toLowerCase()
  return parseMoveCoordsOf(text, iccsMove) ?? parseMoveCoordsOf(text, digitMove)
}

function parseMoveCoordsOf(text: string, form: RegExp): MovePoints | null {
  if (!form.test(text)) return null
  // Compared by identity, so callers must pass one of the two patterns above, not a copy.
  const point = form === iccsMove ? iccsPoint : digitPoint
  return { from: point(text.slice(0, 2)), to: point(text.slice(2)) }
}

export function formatIccsMove(from: BoardPoint | null | undefined, to: BoardPoint | null | undefined): string {
  if (!from || !to) return ''
  return `${iccsFiles[from.x]}${9 - from.y}${iccsFiles[to.x]}${9 - to.y}`
}

function normalizeDigitMove(move: MoveInput): string {
  const digits = trimmedText(move).replace(/\D/g, '')
  // Text of three digits gets one zero, so '919' becomes 0919; a positive number is padded from
  // any shorter length, so 10 becomes 0010.
  const isShort = digits.length === 3 || (typeof move === 'number' && move > 0)
  return isShort ? digits.padStart(4, '0') : digits
}

export function toDigitMove(move: MoveInput): string {
  const points = parseMoveCoordsOf(trimmedText(move).toLowerCase(), iccsMove)
  return points ? formatDigitMove(points) : normalizeDigitMove(move)
}

export function normalizeIccsMove(move: MoveInput): string {
  const points = parseMoveCoordsOf(toDigitMove(move), digitMove)
  return points ? formatIccsMove(points.from, points.to) : ''
}

/** The move turned by 180 degrees, in the form in which it came. */
export function mirrorMove(move: MoveInput): string {
  const points = parseMoveCoordsOf(toDigitMove(move), digitMove)
  if (!points) return trimmedText(move)
  const turned = { from: turnPoint(points.from), to: turnPoint(points.to) }
  const isIccs = iccsMove.test(trimmedText(move).toLowerCase())
  return isIccs ? formatIccsMove(turned.from, turned.to) : formatDigitMove(turned)
}

import { readFileSync } from 'node:fs'
import path from 'node:path'

/** The app's board in its own units; see `src/board/geometry.ts`. */
export const boardWidth = 720
export const boardHeight = 830
const cell = 78
const corner = { x: 9, y: 20 }

const art = path.join(import.meta.dirname, '../../public/static/chess-velk')
/** As their pictures are numbered, from 1. */
const letters = 'rncbapkRNCBAPK'
/** Of the pieces: films are small, so they fill more of their squares than on the board that one plays on. */
const scale = 0.66

/** A piece anywhere on the board, also between two squares. */
export interface DrawnPiece {
  letter: string
  x: number
  y: number
}

function picture(id: string, file: string, [x, y, width, height]: readonly [number, number, number, number]): string {
  const data = readFileSync(path.join(art, file)).toString('base64')
  return `<image id="${id}" x="${x}" y="${y}" width="${width}" height="${height}" href="data:image/png;base64,${data}"/>`
}

function centred(width: number, height: number, room = { width, height }): readonly [number, number, number, number] {
  return [(cell - room.width * scale) / 2, (cell - room.height * scale) / 2, width * scale, height * scale]
}

let known = ''

/** What the drawings below refer to: once in every picture. */
export function boardParts(): string {
  known ||= `<defs>${[
    picture('ground', 'board@2x.png', [0, 0, boardWidth, boardHeight]),
    picture('body', 'slim/body@2x.png', centred(162, 166, { width: 128, height: 132 })),
    ...Array.from(letters, (letter, index) =>
      `<g id="piece-${letter}"><use href="#body"/>${picture(`label-${letter}`, `slim/label-${index + 1}@2x.png`, centred(99, 96, { width: 99, height: 113 }))}</g>`),
  ].join('')}</defs>`
  return known
}

/** The app's own board with these pieces, in its units. */
export function boardDrawing(pieces: readonly DrawnPiece[], under = ''): string {
  return `<use href="#ground"/>${under}${pieces.map(({ letter, x, y }) => {
    const at = cornerOf(x, y)
    return `<use href="#piece-${letter}" x="${at.x}" y="${at.y}"/>`
  }).join('')}`
}

export function cornerOf(x: number, y: number): { x: number; y: number } {
  return { x: corner.x + cell * x, y: corner.y + cell * y }
}

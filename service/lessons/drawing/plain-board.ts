import { pieceSide, type Board } from '@/rules/board'

/** The letters of the pieces as the app's board shows them. */
export const pieceLetters: Readonly<Record<string, string>> = {
  r: '車', n: '馬', b: '象', a: '士', k: '将', c: '砲', p: '卒', R: '俥', N: '傌', B: '相', A: '仕', K: '帅', C: '炮', P: '兵',
}

export const ink = { red: '#a61f18', black: '#2a1d14', line: '#7a5532' }

/** The side of a square; the board's first point lies half a square in. */
export const square = 100

/** A piece around a point. */
export function drawPiece(letter: string, { x, y, radius }: { x: number; y: number; radius: number }): string {
  const colour = ink[pieceSide(letter) ?? 'black']
  return `<g transform="translate(${x} ${y}) scale(${radius / 44})">
    <circle cy="4" r="45" fill="#3a2413" fill-opacity=".35"/><circle r="44" fill="#e9cb98"/><circle cy="-1.5" r="42" fill="#f9eacb"/>
    <circle r="35" fill="none" stroke="${colour}" stroke-width="${colour === ink.red ? 2 : 3}"/>
    <text y="18.5" font-size="51" text-anchor="middle" fill="${colour}">${pieceLetters[letter] ?? ''}</text></g>`
}

const river = { 楚: 2, 河: 3, 漢: 6, 界: 7 }

/** For a font that has them. */
export const riverLetters = Object.entries(river).map(([letter, x]) => (
  `<text x="${x * square}" y="${5.19 * square}" font-size="52" text-anchor="middle" fill="${ink.line}" fill-opacity=".7">${letter}</text>`
)).join('')

/** A board without grain: it stays small as a PNG. `ground` lies under its pieces. */
export function drawBoard(board: Board, ground = ''): string {
  const at = (index: number) => (index + 0.5) * square
  const [left, right, top, bottom] = [at(0), at(8), at(0), at(9)]
  const rows = Array.from({ length: 10 }, (_, row) => `M${left} ${at(row)}H${right}`)
  const files = Array.from({ length: 7 }, (_, file) => `M${at(file + 1)} ${top}V${at(4)}M${at(file + 1)} ${at(5)}V${bottom}`)
  const palaces = [0, 7].map((row) => `M${at(3)} ${at(row)}L${at(5)} ${at(row + 2)}M${at(5)} ${at(row)}L${at(3)} ${at(row + 2)}`)
  const lines = [...rows, ...files, ...palaces, `M${left} ${top}V${bottom}M${right} ${top}V${bottom}`].join('')
  const pieces = board.flatMap((row, y) => row.map((letter, x) => (letter ? drawPiece(letter, { x: at(x), y: at(y), radius: 44 }) : '')))
  return `<rect x="-400" y="-400" width="1700" height="1800" fill="#e0b47c"/>
    <path d="${lines}" fill="none" stroke="${ink.line}" stroke-width="3"/>
    <path d="M${left - 12} ${top - 12}H${right + 12}V${bottom + 12}H${left - 12}z" fill="none" stroke="${ink.line}" stroke-width="6"/>${ground}${pieces.join('')}`
}

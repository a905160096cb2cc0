/*
 * Draws the board as SVG text, and the strips of file numbers that lie along its upper and lower
 * edge. The points, lines, corners and river words share one grid with a step of 78 units, but
 * many of its numbers are written out, so a new step or margin has to be carried through them by
 * hand. The grain filter is named but not defined in the drawing; the picture around it must
 * supply it.
 */
import { lettering } from './lettering'
import { palette } from './palette'

export const boardSize = { width: 720, height: 830 }

/** The middle of a point, file 0 to 8 and row 0 to 9 from the upper left. */
export const pointAt = (file: number, row: number) => ({ x: 48 + 78 * file, y: 59 + 78 * row })

/**
 * The outermost points: 48 + 78 * 8 = 672 and 59 + 78 * 9 = 761, as pointAt gives them.
 */
const [left, right, top, bottom] = [48, 672, 59, 761]
/**
 * Rows 4 and 5, between which the inner files break off: 59 + 78 * 4 = 371 and 59 + 78 * 5 = 449.
 */
const [bankAbove, bankBelow] = [371, 449]

function grid(): string {
  const rows = Array.from({ length: 10 }, (_, row) => `M${left} ${top + 78 * row}H${right}`)
  // Files 1 to 7 stop at the banks; the two outer ones run through and are drawn as the sides.
  const files = Array.from({ length: 7 }, (_, file) => `M${left + 78 * (file + 1)} ${top}V${bankAbove}M${left + 78 * (file + 1)} ${bankBelow}V${bottom}`)
  const sides = `M${left} ${top}V${bottom}M${right} ${top}V${bottom}`
  // The diagonals span files 3 to 5 (282 to 438), over rows 0 to 2 and again over rows 7 to 9.
  const palaces = 'M282 59L438 215M438 59L282 215M282 605L438 761M438 605L282 761'
  return [...rows, ...files, sides, palaces].join('')
}

/** The small corners around the points where cannons and pawns begin. */
function corners(): string {
  const cannons = [1, 7].flatMap((file) => [2, 7].map((row) => [file, row] as const))
  const pawns = [0, 2, 4, 6, 8].flatMap((file) => [3, 6].map((row) => [file, row] as const))
  const gap = 7
  const arm = 13
  return [...cannons, ...pawns]
    .flatMap(([file, row]) => {
      const { x, y } = pointAt(file, row)
      // A point on the outermost file gets corners on its inner side alone, or they would lie
      // outside the grid.
      const sides = [...(file > 0 ? [-1] : []), ...(file < 8 ? [1] : [])]
      // For file 1, row 2 the point is (126, 215). With dx and dy both 1 the line goes from (146,
      // 222) left to (133, 222) and down to (133, 235), so the bend stays 7 from both lines.
      return sides.flatMap((dx) => [-1, 1].map((dy) => `M${x + dx * (gap + arm)} ${y + dy * gap}h${-dx * arm}v${dy * arm}`))
    })
    .join('')
}

function lines(colour: string, opacity: number, shift: number, marks: boolean): string {
  const stroke = (path: string, width: number) => `<path d="${path}" stroke-width="${width}"/>`
  return `<g fill="none" stroke="${colour}" stroke-opacity="${opacity}" stroke-linecap="square" transform="translate(0 ${shift})">
    ${stroke(grid(), 2)}${marks ? stroke(corners(), 2) : ''}${stroke(`M${left - 7} ${top - 7}H${right + 7}V${bottom + 7}H${left - 7}z`, 3.5)}</g>`
}

function river(): string {
  // The letters stand midway between two files: 165 lies between file 1 at 126 and file 2 at 204.
  const words = { 楚: 165, 河: 243, 漢: 477, 界: 555 }
  return Object.entries(words)
    .map(([letter, x]) => {
      // Halfway between the banks. The pale copy goes first and 1.5 lower, as with the lines, so
      // that the dark one covers all but its lower rim.
      const at = { x, y: 410, size: 50 }
      return lettering(letter, { ...at, y: 411.5, fill: '#FFEFD2', more: 'opacity=".5"' }) + lettering(letter, { ...at, fill: palette.boardLine, more: 'opacity=".8"' })
    })
    .join('')
}

/** The whole board: a light plank in a narrow darker frame, its lines cut in. */
export function boardDrawing({ marks = true } = {}): string {
  const { width, height } = boardSize
  // The frame is one path of two rectangles that run in opposite directions. That keeps the inside
  // empty; run the same way, they would fill the whole board.
  const rim = 5
  // Opaque edges: let through, the grain makes more tones of them than the reduced colours hold, and that shows as notches.
  return `
    <defs>
      <linearGradient id="lamp" x1="0" y1="0" x2="0" y2="1">
        <stop offset="0" stop-color="#E6BE89"/><stop offset=".5" stop-color="${palette.board}"/><stop offset="1" stop-color="#D6A670"/>
      </linearGradient>
    </defs>
    <rect width="${width}" height="${height}" fill="url(#lamp)" filter="url(#grain-board)"/>
    ${lines('#FFEFD2', 0.45, 1.5, marks)}${lines(palette.boardLine, 0.9, 0, marks)}
    ${river()}
    <path d="M0 0H${width}V${height}H0zM${rim} ${rim}V${height - rim}H${width - rim}V${rim}z" fill="${palette.frame}"/>
    <path d="M${rim - 0.5} ${height - rim}V${rim - 0.5}H${width - rim}" fill="none" stroke="#6B5037"/>
    <path d="M${rim} ${height - rim}H${width - rim}V${rim}" fill="none" stroke="#E6C697" stroke-width="1.5"/>`
}

const digits = ['1', '2', '3', '4', '5', '6', '7', '8', '9']
const numerals = ['一', '二', '三', '四', '五', '六', '七', '八', '九']

/** The numbers of the files as each player counts them, from his right. */
export const strips = {
  border1: { words: digits, y: 6.2 },
  border2: { words: [...numerals].reverse(), y: 11.8 },
  vertical1: { words: numerals, y: 6.2 },
  vertical2: { words: [...digits].reverse(), y: 11.8 },
}

/**
 * The first word is 9 from the left end, so a strip laid at x = 39 has it at 48, on file 0, and
 * the step of 78 keeps the others on their files.
 */
export function strip({ words, y }: { words: string[]; y: number }): string {
  return words.map((word, file) => lettering(word, { x: 9 + 78 * file, y, size: /\d/.test(word) ? 16 : 15, bold: 0.5, fill: palette.boardLine })).join('')
}

/*
 * Makes the pictures of the board, its pieces and its marks, as single files and as sheets. The
 * table of sheets is the one source for places: the sheet pictures are drawn from it and the tests
 * compare it with the app's frames, so moving a frame here means changing those too. The same
 * drawings for body, labels and marks go into the sheets and into the single files, which keeps
 * the two alike.
 */
import { boardDrawing, boardSize, strip, strips } from './board-drawing'
import { disc } from './disc'
import { label, pieceLetters } from './label'
import { lettering } from './lettering'
import { box, call, calls, dot, light, tips } from './marks'
import { palette } from './palette'
import { folder } from './picture'

/**
 * Codes count from 1, which is why the places below are reckoned with code - 1.
 */
const codes = pieceLetters.map((_, index) => index + 1)
const body = disc({ x: 62, y: 57, radius: 56 })

/** The board and the thumbnails set letter and body a little differently; each gets the letter that meets its disc. */
const onBoard = { x: 47.5, y: 47.5 }
/**
 * Measured inside the label frame. If the disc moves within the body frame, both middles have to
 * follow.
 */
const onThumb = { x: 50.4, y: 48.1 }

/**
 * The place is the upper left corner on the sheet; the drawing has its own origin there.
 */
interface Placed {
  x: number
  y: number
  width: number
  height: number
  drawing: string
}

const bodyFrame = { width: 162, height: 166, drawing: body }
/**
 * The chess sheet steps by 101 and 98, leaving 2 free between labels, while the slim sheet steps
 * by exactly 99 and 96. With 14 codes in two columns the last chess row starts at 169 + 98 * 6 =
 * 757 and ends at 853, inside the height of 854.
 */
const labelFrame = { width: 99, height: 96 }

/** The pictures of each sheet with their places, which the app's frame tables repeat. */
export const sheets = {
  chess: [
    { x: 1, y: 1, ...bodyFrame },
    ...codes.map((code) => ({ x: 1 + 101 * ((code - 1) % 2), y: 169 + 98 * Math.floor((code - 1) / 2), ...labelFrame, drawing: label(code, onBoard) })),
  ],
  slim: [
    { x: 0, y: 0, ...bodyFrame },
    ...codes.map((code) => ({ x: 99 * ((code - 1) % 2), y: 166 + 96 * Math.floor((code - 1) / 2), ...labelFrame, drawing: label(code, onThumb) })),
  ],
  others: inRow([
    { width: 32, height: 32, drawing: box },
    { width: 14, height: 14, drawing: dot },
    ...Object.values(calls).map((tip) => ({ width: tip.width, height: 100, drawing: call(tip) })),
    { width: 78, height: 78, drawing: light },
    { width: 90, height: 90, drawing: tips },
  ]),
}

/**
 * A frame starts where the widths before it end: the box at 0, the dot at 32, the first call at
 * 46. A new or wider frame pushes on those behind it, and the fixed width of 1114 for the sheet
 * must grow with it. Being a function declaration, it can be called by the table above.
 */
function inRow(frames: Omit<Placed, 'x' | 'y'>[]): Placed[] {
  return frames.map((frame, index) => ({ ...frame, x: frames.slice(0, index).reduce((sum, { width }) => sum + width, 0), y: 0 }))
}

/**
 * Moves a drawing without clipping it, unlike the frames of a sheet.
 */
const at = (x: number, y: number, drawing: string) => `<g transform="translate(${x} ${y})">${drawing}</g>`
/** A glow that runs over its frame would show in the next one. */
const sheet = (frames: Placed[]) =>
  frames.map(({ x, y, width, height, drawing }) => `<svg x="${x}" y="${y}" width="${width}" height="${height}">${drawing}</svg>`).join('')

const placeholders = {
  red_che: '俥', red_ma: '傌', red_pao: '炮', red_xiang: '相', red_shi: '仕', red_bing: '兵',
  black_che: '車', black_ma: '馬', black_pao: '砲', black_xiang: '象', black_shi: '士', black_zu: '卒',
}

/**
 * The start of the name chooses the ink, so a new entry needs red or black in front to get its
 * side's colour.
 */
function placeholder(name: string, letter: string): string {
  const ink = name.startsWith('red') ? palette.inkRed : name.startsWith('black') ? palette.inkBlack : palette.woodInk
  return `<circle cx="62" cy="53" r="49" fill="#FFF6E0" fill-opacity=".22" stroke="${ink}" stroke-opacity=".3" stroke-width="2.5" stroke-dasharray="7 5"/>
    ${lettering(letter, { x: 62, y: 53, size: 64, fill: ink, more: 'opacity=".5"' })}`
}

/**
 * Without the const the ground would widen to any string once it is kept in a variable.
 */
const shared = { double: true, density: 2, ground: 'wood' as const }

/**
 * The boot board has the number strips drawn in, at (39, 8) and (39, 794), where the board scene
 * lays them as separate pictures. The result pictures enlarge the calls three times, from a height
 * of 100 to 300.
 */
export const chessVelk = [
  ...folder('chess-velk', shared, [
    { name: 'board', ...boardSize, plain: true, svg: boardDrawing() },
    { name: 'board-boot', ...boardSize, plain: true, svg: boardDrawing() + at(39, 8, strip(strips.border1)) + at(39, 794, strip(strips.border2)) },
    ...Object.entries(strips).map(([name, words]) => ({ name, width: 642, height: 19, svg: strip(words) })),
    { name: 'chess_slim_', width: 198, height: 838, svg: sheet(sheets.slim) },
  ]),
  ...folder('chess-velk/atlas', shared, [
    { name: 'chess', width: 202, height: 854, svg: sheet(sheets.chess) },
    { name: 'others', width: 1114, height: 100, svg: sheet(sheets.others) },
  ]),
  ...folder('chess-velk/slim', shared, [
    { name: 'body', width: 162, height: 166, svg: body },
    { name: 'light', width: 78, height: 78, svg: light },
    { name: 'box', width: 32, height: 32, svg: box },
    { name: 'dot', width: 14, height: 14, svg: dot },
    ...codes.map((code) => ({ name: `label-${code}`, width: 99, height: 96, svg: label(code, onBoard) })),
  ]),
  ...folder('chess-velk/edit-placeholders', shared, Object.entries(placeholders).map(([name, letter]) => ({
    name, width: 128, height: 128, svg: placeholder(name, letter),
  }))),
  ...folder('chess-velk/result', shared, Object.entries(calls).map(([name, tip]) => ({
    name, width: 3 * tip.width, height: 300, svg: `<g transform="scale(3)">${call(tip)}</g>`,
  }))),
]

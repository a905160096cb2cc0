import { palette } from './palette'
import type { Picture } from './picture'
import { piece } from './piece'

const cell = 62
const cells = [0, 1, 2, 3, 4]
const [near, far] = [-2 * cell, 2 * cell]
const grid = cells.map((line) => `M${near + cell * line} ${near}V${far}M${near} ${near + cell * line}H${far}`).join('')
const edge = 'x="-150" y="-150" width="300" height="300" rx="14"'

/** A small board that lies on the page, turned by half a right angle, and where its points are seen. */
const lying = (y: number, drawing: string) => `<g transform="translate(240 ${y}) scale(1 .6) rotate(45)">${drawing}</g>`
const seen = (file: number, row: number) => ({ x: 240 + ((file - row) * cell) / Math.SQRT2, y: 176 + ((file + row) * cell * 0.6) / Math.SQRT2 })

/** Code, file and row from the middle, the farthest first. */
const pieces = [[7, -1, -1], [10, 1, -1], [14, 0, 1]] as const

const empty = `
  <defs><filter id="ground" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="12"/></filter></defs>
  ${lying(206, `<rect ${edge} fill="#5A3A1C" opacity=".3" filter="url(#ground)"/>`)}
  ${lying(190, `<rect ${edge} fill="#A8743F"/>`)}
  ${lying(184, `<rect ${edge} fill="#BC8750"/>`)}
  ${lying(176, `<rect ${edge} fill="${palette.board}" filter="url(#grain-board)"/><rect ${edge} fill="none" stroke="#F1D3A4" stroke-width="3"/>
    <path d="${grid}" fill="none" stroke="${palette.boardLine}" stroke-width="3" stroke-linecap="square"/>`)}
  ${pieces.map(([code, file, row]) => {
    const { x, y } = seen(file, row)
    return `<g transform="translate(${x} ${y - 8}) scale(1 .8)">${piece(code, { x: 0, y: 0, radius: 38 })}</g>`
  }).join('')}`

/** What a page shows that has nothing else to show yet. */
export const lesson: Picture[] = [
  { path: 'lesson-empty.png', width: 480, height: 360, density: 2, ground: 'page', svg: empty },
]

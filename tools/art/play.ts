import { boardDrawing, pointAt } from './board-drawing'
import type { Picture } from './picture'
import { piece } from './piece'

/** Part of a game as red sees it, with most of it out of sight: piece, file, row. */
const pieces = [[13, 0, 6], [13, 4, 6], [13, 6, 6], [9, 2, 7], [10, 4, 7], [10, 7, 7]] as const

const table = `<g transform="scale(2) translate(-52 -372)">
  ${boardDrawing()}${pieces.map(([code, file, row]) => piece(code, { ...pointAt(file, row), radius: 35 })).join('')}</g>`

/** Behind the first lines of the play tab, which lets it fade into the page. */
export const play: Picture[] = [{ path: 'play/table.jpg', width: 1125, height: 660, density: 3, ground: 'page', svg: table }]

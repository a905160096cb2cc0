import { boardDrawing, pointAt } from './board-drawing'
import type { Picture } from './picture'
import { piece } from './piece'

type Placed = readonly [code: number, file: number, row: number]

/** Part of a game as red sees it, with most of it out of sight. */
const opening: Placed[] = [[9, 2, 7], [10, 4, 7], [9, 6, 7]]
/** Between them is room for the app's own sign, and beside them for the way back. */
const horses: Placed[] = [[9, 2, 7], [9, 6, 7]]

const table = (pieces: Placed[], left: number, top: number, marks = true) => `<g transform="scale(2) translate(${-left} ${-top})">
  ${boardDrawing({ marks })}${pieces.map(([code, file, row]) => piece(code, { ...pointAt(file, row), radius: 35 })).join('')}</g>`

/** Behind the first lines of a page, which lets it fade into itself. */
export const play: Picture[] = [
  { path: 'play/table.jpg', width: 1125, height: 660, density: 3, ground: 'page', svg: table(opening, 52, 372) },
  { path: 'login/table.jpg', width: 784, height: 496, density: 2, ground: 'page', svg: table(horses, 164, 440, false) },
]

import { boardDrawing } from './board-drawing'
import { palette } from './palette'
import { folder } from './picture'
import { piece } from './piece'
import { plank } from './plank'

/** The board from a point of it on, so much enlarged. */
const boardFrom = (x: number, y: number, scale: number) => `<g transform="scale(${scale}) translate(${-x} ${-y})">${boardDrawing()}</g>`

export const logo = `<rect width="512" height="512" fill="#B57B47" filter="url(#grain-board)"/>${piece(14, { x: 254, y: 232, radius: 198 })}`

/**
 * The board is moved first and enlarged after, so the 300 units of the picture show 200 of the
 * board, from (262, 552) on.
 */
const share = `${boardFrom(262, 552, 1.5)}${piece(1, { x: 213, y: 84, radius: 62 })}${piece(14, { x: 112, y: 178, radius: 86 })}`

const leftPage = 'M150 112C122 90 76 84 34 94V228C76 218 122 224 150 246z'
/**
 * The left page mirrored about x = 150; both share the spine from 112 to 246.
 */
const rightPage = 'M150 112C178 90 224 84 266 94V228C224 218 178 224 150 246z'
/**
 * Three lines on the left page but two on the right, where the piece covers the top.
 */
const writing = 'M56 124q40-6 72 10M56 150q40-6 72 10M56 176q40-6 72 10M172 160q32-16 72-10M172 186q32-16 72-10'

const shareLesson = `${boardFrom(262, 552, 1.5)}
  <g style="filter:drop-shadow(5px 10px 8px rgba(46,28,16,.45))">${plank(leftPage, { fill: palette.cream })}${plank(rightPage, { fill: '#FBE6C6' })}</g>
  <path d="${writing}" fill="none" stroke="${palette.woodInk}" stroke-opacity=".45" stroke-width="7" stroke-linecap="round"/>
  ${piece(14, { x: 214, y: 92, radius: 54 })}`

/** Who has no picture of his own. */
const nobody = `<g transform="scale(3)"><rect width="64" height="64" rx="8" fill="#b9a081"/>
  <g fill="#6f5639"><circle cx="32" cy="25" r="11"/><path d="M15 55a17 15 0 0 1 34 0z"/></g></g>`

export const brand = folder('brand', { ground: 'card' }, [
  { name: 'nobody', width: 192, height: 192, svg: nobody },
  { name: 'logo', width: 512, height: 512, svg: logo },
  { name: 'share', width: 300, height: 300, plain: true, svg: share },
  { name: 'share-lesson', width: 300, height: 300, plain: true, svg: shareLesson },
])

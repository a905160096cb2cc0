/*
 * Draws a red V and a black S for one small picture, leaning right; the shifts around the slant
 * keep the pair near its middle.
 */
import { lettering } from './lettering'
import { palette } from './palette'
import { folder } from './picture'

const versus = `<g transform="translate(60 0) skewX(-10) translate(-47 0)" filter="url(#brush)">
  ${lettering('V', { x: 37, y: 36, size: 62, fill: palette.inkRed, bold: 2.5 })}${lettering('S', { x: 73, y: 36, size: 62, fill: palette.inkBlack, bold: 2.5 })}</g>`

export const chessRoom = folder('chess-room', { ground: 'card' }, [{ name: 'qlcp_vs', width: 120, height: 72, svg: versus }])

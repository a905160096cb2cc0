/*
 * Builds the square channel pictures of the message list by laying a sign or a piece over a
 * grained ground. Paint order is string order, so the ground comes first.
 */
import { onGrid } from './glyph'
import { palette } from './palette'
import { folder } from './picture'
import { piece } from './piece'

/**
 * The filter is found by its id, so it must be defined in the svg that render puts around the
 * drawing.
 */
const ground = (fill: string) => `<rect width="144" height="144" fill="${fill}" filter="url(#grain)"/>`
/**
 * Centred on 72, half of 144; a size of 92 leaves 26 px free on each side.
 */
const white = { x: 72, y: 72, size: 92, colour: '#fff' }

const bell = '<path d="M10 5a2 2 0 1 1 4 0a7 7 0 0 1 4 6v3a4 4 0 0 0 2 3H4a4 4 0 0 0 2-3v-3a7 7 0 0 1 4-6zM9 17v1a3 3 0 0 0 6 0v-1" fill="#fff" fill-opacity=".25"/>'
const book = '<path d="M12 7.5C9.5 5.6 6 5.2 3 6v12.5c3-.8 6.5-.4 9 1.5c2.5-1.9 6-2.3 9-1.5V6c-3-.8-6.5-.4-9 1.5zM12 7.5V20" fill="#fff" fill-opacity=".25"/>'

/** Channels of the message list, to the edge: the page rounds them. */
export const messages = folder('messages', {}, [
  { name: 'system', width: 144, height: 144, svg: ground(palette.accent) + onGrid(bell, white) },
  { name: 'logo', width: 144, height: 144, svg: ground('#B57B47') + piece(14, { x: 69, y: 64, radius: 58 }) },
  { name: 'logo_plenk', width: 144, height: 144, svg: ground('#4A7FB5') + onGrid(book, white) },
])

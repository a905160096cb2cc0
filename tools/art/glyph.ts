import { glyphPaths } from '../icons/glyph'
import { cutEdge } from './lettering'

export interface Glyph {
  /** The middle of the glyph. */
  x: number
  y: number
  /** The side of its square of 24 units. */
  size: number
  colour: string
  filled?: boolean
  /** In units of the 24-unit grid. */
  stroke?: number
}

/** A drawing on the 24-unit grid of the app's icons, with their line. */
export function onGrid(drawing: string, { x, y, size, colour, filled = false, stroke = 1.75 }: Glyph): string {
  const paint = filled
    ? `fill="${colour}" color="${colour}"`
    : `fill="none" stroke="${colour}" stroke-width="${stroke}" stroke-linecap="round" stroke-linejoin="round" color="${colour}"`
  return `<g transform="translate(${x - size / 2} ${y - size / 2}) scale(${size / 24})" ${paint}>${drawing}</g>`
}

/** An icon of the set that the pages use. */
export function glyph(name: string, at: Glyph): string {
  return onGrid(glyphPaths(name, at.filled), at)
}

/** An icon cut into wood, as the lettering is. */
export function cutGlyph(name: string, at: Glyph): string {
  const depth = Math.max(1, at.size / 48)
  return glyph(name, { ...at, x: at.x + depth / 2, y: at.y + depth, colour: cutEdge }) + glyph(name, at)
}

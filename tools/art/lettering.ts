import { palette } from './palette'

interface Lettering {
  /** The middle of the ink, not of the letter's box: the renderer measures it and moves the text there. */
  x: number
  y: number
  size: number
  fill?: string
  /** An outline in the same colour makes the strokes fuller. */
  bold?: number
  /** More attributes of the text element. */
  more?: string
}

/** One line of lettering in the family of the pieces. */
export function lettering(text: string, { x, y, size, fill = palette.woodInk, bold = 0, more = '' }: Lettering): string {
  const outline = bold ? `stroke="${fill}" stroke-width="${bold}" stroke-linejoin="round"` : ''
  return `<text data-x="${x}" data-y="${y}" font-size="${size}" fill="${fill}" ${outline} ${more}>${text}</text>`
}

/** The light on the lower edge of whatever is cut into wood. */
export const cutEdge = 'rgba(255,244,224,.75)'

/** Lettering cut into wood: the lamp stands at the upper left, so the lower edge of each cut is light. */
export function cutLettering(text: string, at: Lettering): string {
  const depth = Math.max(1, at.size / 42)
  return lettering(text, { ...at, y: at.y + depth, x: at.x + depth / 2, fill: cutEdge }) + lettering(text, at)
}

import { cutLettering } from './lettering'
import { palette } from './palette'

/** By piece code, from 1: black's chariot to general, then red's. */
export const pieceLetters = ['車', '馬', '砲', '象', '士', '卒', '将', '俥', '傌', '炮', '相', '仕', '兵', '帅']

/** Letters whose corners would touch the ring: smaller, and moved by eye. */
const fitted: Record<string, { size: number; dx?: number; dy?: number }> = {
  馬: { size: 74, dy: -1 },
  砲: { size: 71, dx: -1.5, dy: -1.5 },
  象: { size: 73, dy: -1.5 },
  将: { size: 75 },
  俥: { size: 75 },
  傌: { size: 72, dy: -1 },
  炮: { size: 70, dx: -0.5, dy: -1.5 },
  相: { size: 73, dx: -0.5, dy: -0.5 },
  兵: { size: 72, dx: 1, dy: -1 },
  帅: { size: 74, dx: 0.5, dy: -0.5 },
}

/** The letter of a piece in its ring. */
export function label(code: number, { x, y }: { x: number; y: number }): string {
  const red = code > 7
  const ink = red ? palette.inkRed : palette.inkBlack
  const letter = pieceLetters[code - 1] ?? ''
  const { size, dx = 0, dy = 0 } = fitted[letter] ?? { size: 78 }
  // The rings differ for eyes that see red and black alike.
  const ring = red ? 2.2 : 4
  return `
    <circle cx="${x + 0.5}" cy="${y + 1.2}" r="45" fill="none" stroke="#FFFDF4" stroke-opacity=".7" stroke-width="${ring}"/>
    <circle cx="${x}" cy="${y}" r="45" fill="none" stroke="${ink}" stroke-width="${ring}"/>
    ${cutLettering(letter, { x: x + dx, y: y + dy, size, fill: ink, bold: 1.4 })}`
}

import { glyph, onGrid } from './glyph'
import { palette } from './palette'

/** A light ground and the ink that stands on it. */
export const tints = {
  purple: { ground: palette.tintPurple, ink: '#7358BD' },
  green: { ground: palette.tintGreen, ink: '#2A8757' },
  yellow: { ground: palette.tintYellow, ink: '#B0740E' },
  indigo: { ground: palette.tintIndigo, ink: '#4859BE' },
}
export type Tint = keyof typeof tints

/** A tile of the practice lists: a tinted square with a sign of the icon set, or one drawn on its grid. */
export function tile(sign: string, tint: Tint, size = 108): string {
  const { ground, ink } = tints[tint]
  const at = { x: size / 2, y: size / 2, size: size * 0.62, colour: ink }
  return `<rect width="${size}" height="${size}" rx="${size * 0.278}" fill="${ground}"/>${sign.startsWith('<') ? onGrid(sign, at) : glyph(sign, at)}`
}

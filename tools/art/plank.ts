/*
 * Gives other drawings their wooden surfaces: an outline from roundedPath goes into plank, which
 * stacks shadow, wall, face and rim from that one path, and carved cuts lines into the result. The
 * default face is filled from plankDefs, which must therefore stand in the same svg.
 */
import { palette } from './palette'

export const plankDefs = `
  <linearGradient id="plank" x1="0" y1="0" x2="0" y2="1">
    <stop offset="0" stop-color="#F3D3A4"/><stop offset="1" stop-color="#E2B67E"/>
  </linearGradient>
  <linearGradient id="lacquer" x1="0" y1="0" x2="0" y2="1">
    <stop offset="0" stop-color="#BC3A2C"/><stop offset="1" stop-color="#98261B"/>
  </linearGradient>`

/**
 * Runs clockwise from the end of the upper left corner. The radius may be at most half the shorter
 * side, or the straight parts turn back: 100 by 40 with radius 10 gives h80, v20, h-80, v-20.
 */
export function roundedPath({ x, y, width, height, radius: r }: { x: number; y: number; width: number; height: number; radius: number }): string {
  return `M${x + r} ${y}h${width - 2 * r}a${r} ${r} 0 0 1 ${r} ${r}v${height - 2 * r}a${r} ${r} 0 0 1 ${-r} ${r}h${2 * r - width}a${r} ${r} 0 0 1 ${-r} ${-r}v${2 * r - height}a${r} ${r} 0 0 1 ${r} ${-r}z`
}

/** A flat piece of light wood lying on the page; wall and shadow reach 9 px below the path. */
export function plank(shape: string, { fill = 'url(#plank)', wall = palette.wall as string } = {}): string {
  return `
    <path d="${shape}" transform="translate(1.5 6)" fill="${palette.woodPlate}" opacity=".38" style="filter:blur(2.5px)"/>
    <path d="${shape}" transform="translate(0 3.5)" fill="${wall}"/>
    <path d="${shape}" fill="${fill}" filter="url(#grain)"/>
    <path d="${shape}" fill="none" stroke="${palette.cream}" stroke-opacity=".5" stroke-width="1.5"/>`
}

/** A line cut into wood: dark, with the light on its lower edge. */
export function carved(line: string, width: number): string {
  // Shared by both strokes, so that the light one differs only in colour and place.
  const stroke = `fill="none" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`
  // The light goes first: the dark line covers it except for the sliver that the shift leaves at
  // the lower right.
  return `<path d="${line}" ${stroke} stroke="#FFF4E0" stroke-opacity=".7" transform="translate(.7 1.4)"/>
    <path d="${line}" ${stroke} stroke="${palette.woodInk}" stroke-opacity=".75"/>`
}

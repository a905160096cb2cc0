/*
 * Draws a round wooden piece as SVG text, whose face and side take their colours from gradients
 * named by id, so a document that shows one must also hold `discDefs` and a filter called `grain`.
 */
import { palette } from './palette'

export const discDefs = `
  <linearGradient id="face" x1=".15" y1=".05" x2=".85" y2=".95">
    <stop offset="0" stop-color="${palette.faceLight}"/><stop offset="1" stop-color="${palette.faceDark}"/>
  </linearGradient>
  <linearGradient id="wall" x1="0" y1="0" x2="1" y2="0">
    <stop offset="0" stop-color="#B98449"/><stop offset=".4" stop-color="${palette.wall}"/><stop offset="1" stop-color="#6B431F"/>
  </linearGradient>`

/** A piece without its letter, lit from the upper left: face around (x, y), side wall and shadow below it. */
export function disc({ x, y, radius: r, shadow = true }: { x: number; y: number; radius: number; shadow?: boolean }): string {
  const wall = r * 0.23
  // Later shapes cover earlier ones. The light outline ends exactly on the radius: with r 100 it
  // is centred on 98.8 and 2.4 wide.
  return `
    ${shadow ? `<circle cx="${x + r * 0.19}" cy="${y + r * 0.567}" r="${r * 0.96}" fill="${palette.woodPlate}" opacity=".42" style="filter:blur(${r * 0.096}px)"/>` : ''}
    <path d="M${x - r} ${y}v${wall}a${r} ${r} 0 0 0 ${2 * r} 0v${-wall}z" fill="url(#wall)"/>
    <circle cx="${x}" cy="${y}" r="${r}" fill="url(#face)" filter="url(#grain)"/>
    <circle cx="${x}" cy="${y}" r="${r - r * 0.012}" fill="none" stroke="#FFF8E6" stroke-opacity=".7" stroke-width="${r * 0.024}"/>`
}

import { palette } from './palette'

/** A part of a carved figure: a line as thick as a finger, or a shape where `width` is missing. */
export interface CarvedPart {
  d: string
  width?: number
  colour?: string
}

interface Wood {
  colour?: string
  /** The lines between the parts. */
  edge?: string
  wall?: string
  /** Turns or mirrors the figure under the lamp, which stays where it is. */
  transform?: string
}

/** A small wooden figure lying on the page: parts one over the other, with the wall and the shadow of them all. */
export function carving(parts: CarvedPart[], { colour = '#F3DDB4', edge = '#6B4423', wall = palette.wall, transform = '' }: Wood = {}): string {
  const line = 'stroke-linecap="round" stroke-linejoin="round"'
  const part = ({ d, width }: CarvedPart, paint: string, more: number) =>
    `<path d="${d}" fill="${width ? 'none' : paint}" stroke="${paint}" stroke-width="${(width ?? 0) + more}" ${line}/>`
  const whole = (paint: string) => `<g transform="${transform}">${parts.map((each) => part(each, paint, 3.4)).join('')}</g>`
  const face = parts.map((each) => part(each, edge, 3.4) + part(each, each.colour ?? colour, 0)).join('')
  return `
    <g transform="translate(3 7.5)" opacity=".3" style="filter:blur(2px)">${whole(palette.woodPlate)}</g>
    <g transform="translate(0 4.5)">${whole(wall)}</g>
    <g filter="url(#grain)"><path d="M0 0H96V96H0z" fill="none"/><g transform="${transform}">${face}</g></g>`
}

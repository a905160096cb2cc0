import { disc } from './disc'
import { label } from './label'

/** A piece of any size, its letter set on the disc. */
export function piece(code: number, { x, y, radius }: { x: number; y: number; radius: number }): string {
  return `<g transform="translate(${x} ${y}) scale(${radius / 56})">${disc({ x: 0, y: 0, radius: 56 })}${label(code, { x: 0, y: 0 })}</g>`
}

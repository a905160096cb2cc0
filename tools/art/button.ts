import { cutLettering } from './lettering'
import { plank, roundedPath } from './plank'

interface Blank {
  width: number
  height: number
}

/** A wooden button that fills the picture, shadow included. */
export function buttonBlank({ width, height }: Blank): string {
  return plank(roundedPath({ x: 4, y: 3, width: width - 8, height: height - 13, radius: height * 0.2 }))
}

/** Lettering for a wooden button of this size: on the middle of its face. */
export function buttonLabel(text: string, { width, height }: Blank, size = height * 0.4): string {
  return cutLettering(text, { x: width / 2, y: height / 2 - 3.5, size })
}

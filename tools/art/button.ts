import { cutLettering, lettering } from './lettering'
import { palette } from './palette'
import { plank, roundedPath } from './plank'

interface Blank {
  width: number
  height: number
  /** Of red lacquer: the one thing to do beside others. */
  main?: boolean
}

/** A wooden button that fills the picture, shadow included. */
export function buttonBlank({ width, height, main }: Blank): string {
  const face = roundedPath({ x: 4, y: 3, width: width - 8, height: height - 13, radius: height * 0.2 })
  return plank(face, main ? { fill: 'url(#lacquer)', wall: palette.lacquerWall } : {})
}

/** Lettering for a wooden button of this size: on the middle of its face. */
export function buttonLabel(text: string, { width, height, main }: Blank, size = height * 0.4): string {
  const at = { x: width / 2, y: height / 2 - 3.5, size }
  return main ? lettering(text, { ...at, fill: palette.cream, bold: 0.8 }) : cutLettering(text, at)
}

/*
 * Stacks a blurred shadow, a light square, an inked square, a thin frame and a letter around one
 * centre, all in proportion to the size.
 */
import { lettering } from './lettering'
import { palette } from './palette'

/** A seal pressed on the page, a little askew; its light rim parts it from wood. */
export function seal(letter: string, { x, y, size, ink }: { x: number; y: number; size: number; ink: string }): string {
  // Measured from the middle, so squares of different sides nest evenly: at size 100 the ink is 94
  // wide and leaves a rim of 3.
  const square = (side: number, attributes: string) =>
    `<rect x="${x - side / 2}" y="${y - side / 2}" width="${side}" height="${side}" rx="${side * 0.13}" ${attributes}/>`
  // The stamped filter takes in only ink, frame and letter; shadow and rim keep their smooth
  // edges.
  return `<g transform="rotate(-7 ${x} ${y})">
    ${square(size, `fill="${palette.woodPlate}" opacity=".3" transform="translate(${size * 0.015} ${size * 0.035})" style="filter:blur(${size * 0.02}px)"`)}
    ${square(size, `fill="${palette.cream}"`)}
    <g filter="url(#stamped)">
      ${square(size * 0.94, `fill="${ink}"`)}
      ${square(size * 0.82, `fill="none" stroke="${palette.cream}" stroke-width="${size * 0.018}"`)}
      ${lettering(letter, { x, y, size: size * 0.7, fill: palette.cream, bold: size * 0.012 })}
    </g></g>`
}

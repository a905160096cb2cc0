/** A place in a picture, in pixels. */
export interface Spot {
  x: number
  y: number
}

/** Where the outermost points of the board lie: top left, top right, bottom right, bottom left. */
export type Corners = readonly [Spot, Spot, Spot, Spot]

/**
 * Answers where a place of the board lies in the picture; files count from 0 to 8, rows from 0 to 9, and whatever lies between them.
 * It is the same spot each time: a photo needs millions of them.
 */
export type Lens = (file: number, row: number) => Readonly<Spot>

export function boardLens([a, b, c, d]: Corners): Lens {
  const [right, down, twist] = [minus(b, c), minus(d, c), { x: a.x - b.x + c.x - d.x, y: a.y - b.y + c.y - d.y }]
  const area = right.x * down.y - down.x * right.y
  const g = (twist.x * down.y - down.x * twist.y) / area
  const h = (right.x * twist.y - twist.x * right.y) / area
  const spot = { x: 0.5, y: 0.5 }
  return (file, row) => {
    const u = file / 8
    const v = row / 9
    const depth = g * u + h * v + 1
    spot.x = ((b.x - a.x + g * b.x) * u + (d.x - a.x + h * d.x) * v + a.x) / depth
    spot.y = ((b.y - a.y + g * b.y) * u + (d.y - a.y + h * d.y) * v + a.y) / depth
    return spot
  }
}

/** About how wide a square of the board is. */
export function cellOf([a, , c]: Corners): number {
  return Math.hypot(c.x - a.x, c.y - a.y) / Math.hypot(8, 9)
}

function minus(one: Spot, other: Spot): Spot {
  return { x: one.x - other.x, y: one.y - other.y }
}

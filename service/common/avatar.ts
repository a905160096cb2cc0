import { deflateSync } from 'node:zlib'
import { Resvg, type RenderedImage } from '@resvg/resvg-js'
import { indexedPng } from './indexed-png'
import { pieceLetters } from './piece-letters'

const grounds = ['#b5533c', '#2f6f73', '#8a6d3b', '#4b6a9b', '#7a4f7c', '#5b7f4a', '#a3672f', '#4f5b66'] as const

const drawn = new Map<number, Buffer>()

/** A person's picture until he has his own: a piece on a ground, the same every time. */
export function drawnAvatar(id: number): Buffer {
  const kind = id % (pieceLetters.length * grounds.length)
  const known = drawn.get(kind)
  if (known) return known
  const ground = grounds[Math.floor(kind / pieceLetters.length)]
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96">' +
    `<rect width="96" height="96" fill="${ground}"/><circle cx="48" cy="48" r="34" fill="#f3e3c3"/>` +
    '<circle cx="48" cy="48" r="29" fill="none" stroke="#8c6a3f" stroke-width="2"/>' +
    `<path fill="${ground}" d="${pieceLetters[kind % pieceLetters.length]}"/></svg>`
  // Reading the machine's fonts, which no letter here needs, takes three hundred times as long, and everybody waits.
  const picture = inFewColours(new Resvg(svg, { fitTo: { mode: 'width', value: 256 }, font: { loadSystemFonts: false } }).render())
  drawn.set(kind, picture)
  return picture
}

/** The drawing has some fifty colours, its soft edges included. */
function inFewColours({ pixels, width, height }: RenderedImage): Buffer {
  const places = new Map<number, number>()
  const rows = Buffer.alloc(height * (1 + width))
  for (let point = 0; point < width * height; point++) {
    const colour = pixels.readUIntBE(4 * point, 3)
    const place = places.get(colour) ?? places.size
    if (place === places.size) places.set(colour, place)
    rows[point + Math.floor(point / width) + 1] = place
  }
  const palette = Buffer.from([...places.keys()].flatMap((colour) => [colour >> 16, (colour >> 8) & 255, colour & 255]))
  return indexedPng({ width, height, bits: 8, palette, rows: deflateSync(rows) })
}

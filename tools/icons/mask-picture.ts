import { deflateSync } from 'node:zlib'
import { Resvg } from '@resvg/resvg-js'
import { indexedPng } from '../../service/common/indexed-png.ts'

const size = 96
const levels = 16

/**
 * A drawing as a small PNG that holds only how much each point covers. The browser keeps a page of its own for each SVG
 * that stands in a style, which costs more than the whole rest of a page's styles.
 */
export function maskPicture(svg: string): Buffer {
  const { pixels, width, height } = new Resvg(svg, { fitTo: { mode: 'height', value: size }, font: { loadSystemFonts: false } }).render()
  const rows = Buffer.alloc(height * (1 + width / 2))
  for (let point = 0; point < width * height; point++) {
    const level = Math.round(((pixels[point * 4 + 3] ?? 0) / 255) * (levels - 1))
    const x = point % width
    const at = Math.floor(point / width) * (1 + width / 2) + 1 + (x >> 1)
    rows[at] = (rows[at] ?? 0) | (x % 2 === 0 ? level << 4 : level)
  }
  const palette = Buffer.alloc(levels * 3)
  const cover = Buffer.from(Array.from({ length: levels }, (_, level) => Math.round((level / (levels - 1)) * 255)))
  return indexedPng({ width, height, bits: 4, palette, cover, rows: deflateSync(rows, { level: 9 }) })
}

import { crc32 } from 'node:zlib'

interface IndexedPicture {
  width: number
  height: number
  /** How many tell a point's place in the palette. */
  bits: 4 | 8
  /** Red, green and blue of each colour. */
  palette: Uint8Array
  /** How much each colour covers, where some let through. */
  cover?: Uint8Array
  /** The points, deflated; a 0 stands before each row. */
  rows: Uint8Array
}

/** A PNG of few colours: a fraction of what the same picture takes in full colour. */
export function indexedPng({ width, height, bits, palette, cover, rows }: IndexedPicture): Buffer {
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  head.set([bits, 3], 8)
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    block('IHDR', head),
    block('PLTE', palette),
    ...(cover ? [block('tRNS', cover)] : []),
    block('IDAT', rows),
    block('IEND', Buffer.alloc(0)),
  ])
}

function block(name: string, content: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), content])
  const length = Buffer.alloc(4)
  length.writeUInt32BE(content.length)
  const check = Buffer.alloc(4)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

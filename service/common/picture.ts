import { refuse } from '../core/refusal'

/** A picture that somebody sent, checked from its first to its last byte. */
export interface Picture {
  extension: 'png' | 'jpg' | 'gif'
  data: Buffer
}

const megabyte = 1024 * 1024
/** The app draws larger ones anew before it sends them. */
const largest = 2 * megabyte
/** Beyond this many pixels a phone runs out of memory when it shows the picture. */
const mostPixels = 50_000_000

type Format = Picture['extension']
type Size = readonly [width: number, height: number]

/** Each answers the size of a whole picture of its kind, null for anything else. */
const readers: Readonly<Record<Format, (data: Buffer) => Size | null>> = { png: pngSize, jpg: jpegSize, gif: gifSize }
const formats: Readonly<Record<string, Format>> = { png: 'png', jpeg: 'jpg', jpg: 'jpg', gif: 'gif' }

/** Reads "data:image/png;base64,…" and refuses what is no picture, whatever it calls itself. */
export function readPicture(address: unknown): Picture {
  const [head = '', kind = ''] = typeof address === 'string' ? (/^data:image\/(\w{1,10});base64,/i.exec(address) ?? []) : []
  if (typeof address !== 'string' || !formats[kind.toLowerCase()]) throw refuse('只能发送 PNG、JPEG 或 GIF 图片')
  if ((address.length - head.length) * 0.75 > largest + 2) throw refuse('图片不能超过 2 MB')
  const data = Buffer.from(address.slice(head.length), 'base64')
  for (const extension of ['png', 'jpg', 'gif'] as const) {
    const size = readers[extension](data)
    if (!size) continue
    const pixels = size[0] * size[1]
    if (pixels === 0) break
    if (pixels > mostPixels) throw refuse('图片尺寸过大，请换一张')
    return { extension, data }
  }
  throw refuse('图片已损坏或不是图片，请换一张')
}

function pngSize(data: Buffer): Size | null {
  if (!data.subarray(0, 8).equals(Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'))) return null
  let hasPixels = false
  for (let at = 8; at + 12 <= data.length; at += 12 + data.readUInt32BE(at)) {
    const chunk = data.toString('latin1', at + 4, at + 8)
    if (at === 8 && chunk !== 'IHDR') return null
    hasPixels ||= chunk === 'IDAT'
    if (chunk === 'IEND') return hasPixels ? [data.readUInt32BE(16), data.readUInt32BE(20)] : null
  }
  return null
}

/** The frames that browsers draw: baseline, extended and progressive. */
const jpegFrames = [0xc0, 0xc1, 0xc2]

function jpegSize(data: Buffer): Size | null {
  if (data.length < 4 || data.readUInt16BE(0) !== 0xffd8) return null
  let size: Size | null = null
  let at = 2
  while (at + 9 < data.length && data[at] === 0xff) {
    const marker = data[at + 1] ?? 0
    if (jpegFrames.includes(marker)) size = [data.readUInt16BE(at + 7), data.readUInt16BE(at + 5)]
    // The pixels follow, up to the mark of the end; phones put more behind it.
    if (marker === 0xda) return data.lastIndexOf(Buffer.from([0xff, 0xd9])) > at ? size : null
    // A segment may be preceded by any number of these bytes.
    at += marker === 0xff ? 1 : 2 + data.readUInt16BE(at + 2)
  }
  return null
}

function gifSize(data: Buffer): Size | null {
  if (data.length < 14 || !/^GIF8[79]a$/.test(data.toString('latin1', 0, 6))) return null
  const colours = (flags: number) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0)
  let hasPixels = false
  let at = 13 + colours(data[10] ?? 0)
  for (;;) {
    const block = data[at]
    if (block === 0x3b) return hasPixels ? [data.readUInt16LE(6), data.readUInt16LE(8)] : null
    if (block === 0x2c) {
      hasPixels = true
      at += 11 + colours(data[at + 9] ?? 0)
    } else if (block === 0x21) at += 2
    else return null
    for (let length = data[at]; length; length = data[at]) at += 1 + length
    at++
  }
}

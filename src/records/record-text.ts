/*
 * Decodes a text file whose encoding isn't known. A byte order mark decides for UTF-16; the rest
 * must be faultless UTF-8 or goes to the GBK decoder of the caller, which may throw.
 */
import { readUtf16LE, textOfUnits } from './record-bytes'
import { RecordImportError } from './record-import-error'

/** The platform knows the old Chinese encoding, the language doesn't. */
export interface RecordDecoders {
  gbk(bytes: Uint8Array): string
}

export const withoutGbk: RecordDecoders = {
  gbk() {
    throw new RecordImportError('当前环境无法读取 GBK 编码的棋谱')
  },
}

/** The least value that needs so many continuation bytes. */
const leastValues = [0, 0x80, 0x800, 0x10000]

/**
 * 0 means the byte can't begin a character: 0xc0 and 0xc1 could only start overlong forms, and
 * anything above 0xf4 would pass U+10FFFF.
 */
function continuationBytes(lead: number): number {
  if (lead >= 0xc2 && lead <= 0xdf) return 1
  if (lead >= 0xe0 && lead <= 0xef) return 2
  return lead >= 0xf0 && lead <= 0xf4 ? 3 : 0
}

/** Null at the first fault: the text is then taken for GBK. */
export function decodeUtf8Strict(bytes: Uint8Array, start = 0, end = bytes.length): string | null {
  // One unit per byte is enough, as even four bytes give just two units.
  const units = new Uint16Array(end - start)
  let count = 0
  for (let i = start; i < end;) {
    const lead = bytes[i++]
    if (lead < 0x80) {
      units[count++] = lead
      continue
    }
    const more = continuationBytes(lead)
    if (!more || i + more > end) return null
    // Keeps the value bits of the lead byte. For e7 82 ae that is 7, then 0x1c2, then 0x70ae,
    // which is 炮.
    let value = lead & (0x3f >> more)
    for (const stop = i + more; i < stop; i += 1) {
      if ((bytes[i] & 0xc0) !== 0x80) return null
      value = (value << 6) | (bytes[i] & 0x3f)
    }
    // Refuses overlong forms such as e0 80 80, values past Unicode's end, and surrogates.
    if (value < leastValues[more] || value > 0x10ffff || (value >= 0xd800 && value <= 0xdfff)) return null
    if (value < 0x10000) {
      units[count++] = value
    } else {
      // 0xd7c0 is 0xd800 less the 0x40 that 0x10000 leaves after the shift: U+1F600 becomes d83d
      // de00.
      units[count++] = 0xd7c0 + (value >> 10)
      units[count++] = 0xdc00 | (value & 0x3ff)
    }
  }
  return textOfUnits(units.subarray(0, count))
}

export function decodeRecordText(bytes: Uint8Array, decoders: RecordDecoders): string {
  const [first, second, third] = bytes
  // The length reaches past the end by the two bytes of the mark; readUtf16LE cuts it back.
  if (first === 0xff && second === 0xfe) return readUtf16LE(bytes, 2, bytes.length, false)
  if (first === 0xfe && second === 0xff) {
    // Swaps the bytes of each pair. An odd last byte has no partner and is dropped by the reader.
    const swapped = bytes.map((_, i) => bytes[i ^ 1] ?? 0)
    return readUtf16LE(swapped, 2, bytes.length, false)
  }
  const text = first === 0xef && second === 0xbb && third === 0xbf ? bytes.subarray(3) : bytes
  return decodeUtf8Strict(text) ?? decoders.gbk(text)
}

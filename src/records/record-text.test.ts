/*
 * Checks how bytes become text: by byte order mark, as strict UTF-8, or else through the GBK
 * decoder, whose stub reports how many bytes it was given.
 */
import { expect, it } from 'vitest'
import { readInt32LE } from './record-bytes'
import { decodeRecordText, decodeUtf8Strict } from './record-text'
import { utf16 } from './testing/record-files'

const decoders = { gbk: (bytes: Uint8Array) => `GBK:${bytes.length}` }

// The emoji takes four bytes in UTF-8 and two units in UTF-16. The odd 0x20 at the end of the
// UTF-16 samples must vanish.
it.each([
  ['UTF-8', [...new TextEncoder().encode('炮二平五 😀')]],
  ['UTF-8 with a mark', [0xef, 0xbb, 0xbf, ...new TextEncoder().encode('炮二平五 😀')]],
  ['UTF-16', [0xff, 0xfe, ...utf16('炮二平五 😀'), 0x20]],
  ['big-endian UTF-16', [0xfe, 0xff, ...utf16('炮二平五 😀').map((_, i, all) => all[i ^ 1]), 0x20]],
])('decodes %s', (_, bytes) => {
  expect(decodeRecordText(Uint8Array.from(bytes), decoders)).toBe('炮二平五 😀')
})

it('takes everything else for GBK', () => {
  expect(decodeRecordText(Uint8Array.of(0xc5, 0xda), decoders)).toBe('GBK:2')
  // The mark is cut off before the fallback, hence 2 bytes and not 5.
  expect(decodeRecordText(Uint8Array.of(0xef, 0xbb, 0xbf, 0xc5, 0xda), decoders)).toBe('GBK:2')
})

it('refuses what is no UTF-8, as the platform does', () => {
  const platform = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })
  // These bytes lie on both sides of the limits where a lead or second byte stops being valid,
  // such as 0x9f and 0xa0 after 0xe0.
  const leads = [0x7f, 0x80, 0xc1, 0xc2, 0xdf, 0xe0, 0xed, 0xef, 0xf0, 0xf4, 0xf5]
  const others = [0x41, 0x80, 0x8f, 0x90, 0x9f, 0xa0, 0xbf, 0xc0]
  for (const lead of leads) {
    for (const second of others) {
      for (const rest of [[], [0x80], [0x80, 0xbf], [0x80, 0xbf, 0x41]]) {
        const bytes = Uint8Array.of(lead, second, ...rest)
        let expected: string | null = null
        try {
          expected = platform.decode(bytes)
        } catch {
          // Stays null, as ours should be.
        }
        // The bytes stand in both lists so that a failure shows which ones it was.
        expect([...bytes, decodeUtf8Strict(bytes)]).toEqual([...bytes, expected])
      }
    }
  }
})

it('reads numbers only where all of their bytes are', () => {
  const bytes = Uint8Array.of(1, 0xfe, 0xff, 0xff, 0xff)
  // Offset 0 reads 0xfffffe01, which is -511 as a signed number; offset 2 would need a sixth byte.
  expect([-1, 0, 1, 2].map((offset) => readInt32LE(bytes, offset))).toEqual([0, -511, -2, 0])
})

/*
 * Builds small XQF files with `xqfFile` and checks what `readXqfRecord` and `deriveXqfKeys` make
 * of them, from the scrambling limits to damaged files.
 */
import { expect, it } from 'vitest'
import { parsePosition, startPosition } from '@/rules/position'
import { outlineOf, sampleMoves, sampleOutline, xqfFile } from './testing/record-files'
import { deriveXqfKeys, readXqfRecord } from './xqf'

const decoders = { gbk: (bytes: Uint8Array) => new TextDecoder('gbk').decode(bytes) }

// 10 is the last version read with zero keys, 11 the first with derived ones, and from 12 on the
// piece order is rotated too.
it.each([10, 11, 12, 18])('reads a file of version %i', (version) => {
  const record = readXqfRecord(xqfFile({ version }), decoders)
  expect(outlineOf(record.root)).toBe(sampleOutline)
  expect(record).toMatchObject({
    format: 'xqf', title: '中炮', red: '炮', black: '', result: 1, start: startPosition, dropped: 0,
  })
})

it('derives the keys', () => {
  const bytes = new Uint8Array(1024)
  bytes.set([0x0f, 0, 0, 0, 0, 0x80, 0, 0, 0, 0xf5, 1, 2, 3], 3)
  const { stream, ...keys } = deriveXqfKeys(bytes)
  // Each key feeds the next: 275 & 255 = 19, then 437 * 19 & 255 = 111, then 707 * 111 & 255 =
  // 141. The note key is 62721 % 32000 + 767.
  expect(keys).toEqual({ position: 19, from: 111, to: 141, noteLength: 31488 })
  expect(stream.slice(0, 6)).toEqual([91 & 5, 40 & 0x81, 67 & 2, 41 & 3, 32 & 5, 67 & 0x81])
})

it('keeps what was read before a note that is cut off', () => {
  const file = xqfFile({ version: 10 })
  expect(outlineOf(readXqfRecord(file.subarray(0, -9), decoders).root)).toBe('{中} 7747{炮} 7062 7967')
})

it('lets the piece of the first move say who begins', () => {
  const [root, , reply] = sampleMoves
  // The move after the root is left out, so a black piece moves first.
  const file = xqfFile({ version: 18, moves: [root, { ...reply, hasNext: false }] })
  expect(readXqfRecord(file, decoders)).toMatchObject({ start: { ...startPosition, side: 'black' }, dropped: 0 })
  const empty = xqfFile({ version: 18, moves: [{ ...root, hasNext: false }] })
  expect(readXqfRecord(empty, decoders)).toMatchObject({ start: startPosition, root: { note: '中', children: [] } })
})

it('leaves out pieces whose square is none', () => {
  // 90 is the first code past the board; entries 0 and 16 of the piece order are the rooks `R` and
  // `r`.
  const file = xqfFile({ version: 18, squares: { 0: 90, 16: 200 } })
  expect(readXqfRecord(file, decoders).start).toEqual(parsePosition('1nbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/1NBAKABNR w'))
  expect(() => readXqfRecord(xqfFile({ version: 18, squares: { 4: 90 } }), decoders)).toThrow('棋谱局面不完整')
})

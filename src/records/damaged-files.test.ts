/*
 * Feeds cut and altered files to the record reader and accepts two outcomes: games that come out,
 * or a known message. The helper loads the listed games of a library too, so errors that show up
 * on opening one count as well. The cases check the whole file first, then shortened ones, then
 * copies with one bit turned.
 */
import { expect, it } from 'vitest'
import { readRecordFile } from './read-record-file'
import { RecordImportError } from './record-import-error'
import { cbfText, cblFile, cbrFile, outlineOf, pgnText, sampleOutline, xqfFile } from './testing/record-files'

const decoders = { gbk: (bytes: Uint8Array) => new TextDecoder('gbk').decode(bytes) }
const encoder = new TextEncoder()

const messages = [
  '文件为空或已损坏',
  '文件内容与扩展名不符，或文件已损坏',
  '暂不支持该文件格式（支持 CBL / CBR / CBF / PGN / XQF）',
  '该棋谱只有文字说明，没有棋局',
  '棋谱局面不完整（缺少帅或将），无法导入',
  '象棋桥棋谱数据不完整',
  '象棋桥棋谱库索引已损坏',
  '棋谱库里没有可读取的棋局',
  '棋谱局面（FEN）无效',
  'PGN 文件里没有找到棋局',
]

/** Outlines of all games of a file, or the message that the user sees. */
function read(bytes: Uint8Array, name: string): string[] {
  try {
    const file = readRecordFile(bytes, name, decoders)
    const records = file.kind === 'single' ? [file.record] : file.entries.map(({ index }) => file.load(index))
    return records.map(({ root }) => outlineOf(root))
  } catch (error) {
    // Other errors, such as a RangeError from reading past the end, go on and fail the test.
    if (!(error instanceof RecordImportError)) throw error
    expect(messages).toContain(error.message)
    return [error.message]
  }
}

const library = cblFile([{ record: cbrFile() }, { flags: 0 }, { record: cbrFile({ layout: 'nibble' }) }])

it.each([
  ['a.xqf', xqfFile({ version: 10 }), 1],
  ['a.xqf', xqfFile({ version: 18 }), 1],
  ['a.cbr', cbrFile(), 1],
  ['a.cbr', cbrFile({ layout: 'nibble' }), 1],
  ['a.cbl', library, 97],
  ['a.cbf', encoder.encode(cbfText()), 1],
  ['a.pgn', encoder.encode(pgnText + pgnText), 1],
])('reads what is left of a damaged %s', (name, file, stride) => {
  const games = read(file, name)
  // The library and the doubled PGN text give two games with one outline, which the set folds into
  // one.
  expect(new Set(games)).toEqual(new Set([sampleOutline]))
  for (let length = 0; length < file.length; length += stride) read(file.subarray(0, length), name)
  const copy = file.slice()
  for (let i = 0; i < file.length; i += 1) {
    // A library is mostly zeros; what counts stands where something is written.
    if (i % stride !== 0 && !file.subarray(Math.max(0, i - 3), i + 1).some(Boolean)) continue
    for (let bit = 1; bit < 256; bit *= 2) {
      // The second XOR with the same bit restores the byte, so the copy differs from the file in
      // one bit at a time.
      copy[i] ^= bit
      read(copy, name)
      copy[i] ^= bit
    }
  }
})

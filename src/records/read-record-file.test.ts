/*
 * Checks that a file's format is told by its bytes before its name, which message goes with each
 * refusal, and how names are cut and accepted. Binary samples come from the builders in
 * testing/record-files, text samples are encoded to UTF-8 here.
 */
import { expect, it } from 'vitest'
import { readRecordFile } from './read-record-file'
import { isAcceptedRecordName, recordBaseName } from './record-name'
import { withoutGbk } from './record-text'
import { cbfText, cblFile, cbrFile, pgnText, xqfFile } from './testing/record-files'

const encoder = new TextEncoder()
const unsupported = '暂不支持该文件格式（支持 CBL / CBR / CBF / PGN / XQF）'

function formatOf(bytes: Uint8Array, name: string): string {
  // A stub is enough for GBK, as the format is compared and the decoded titles and notes are not.
  const file = readRecordFile(bytes, name, { gbk: () => '' })
  return file.kind === 'library' ? `${file.format} library` : file.record.format
}

it.each([
  ['x.pgn', cbrFile(), 'cbr'],
  ['x', cblFile([{ record: cbrFile() }]), 'cbl library'],
  ['x.doc', xqfFile({ version: 10 }), 'xqf'],
  ['x.txt', encoder.encode(cbfText()), 'cbf'],
  ['x.XML', encoder.encode(cbfText()), 'cbf'],
  ['x', encoder.encode(pgnText), 'pgn'],
  ['x.txt', encoder.encode(pgnText + pgnText), 'pgn library'],
  ['x.txt', encoder.encode('开局 1 . 炮二平五'), 'pgn'],
  ['x.pgn', encoder.encode('h2e2 h9g7'), 'pgn'],
])('knows %s by its content', (name, bytes, format) => {
  expect(formatOf(bytes, name)).toBe(format)
})

// '1.h2e2' has 6 bytes, below the minimum of 8. Eight times 0xc5 is no UTF-8, since a lead byte
// needs a continuation byte after it, and so gets to the decoder that throws.
it.each([
  ['x.pgn', encoder.encode('1.h2e2'), '文件为空或已损坏'],
  ['x.xqf', xqfFile({ version: 10 }).subarray(0, 1023), '文件内容与扩展名不符，或文件已损坏'],
  ['x.cbr', encoder.encode(pgnText), '文件内容与扩展名不符，或文件已损坏'],
  ['x.doc', encoder.encode(pgnText), unsupported],
  ['x.txt', encoder.encode('一封没有着法的信'), unsupported],
  ['x.pgn', Uint8Array.from({ length: 8 }, () => 0xc5), '当前环境无法读取 GBK 编码的棋谱'],
  ['x.xqf', xqfFile({ version: 10 }), '当前环境无法读取 GBK 编码的棋谱'],
  ['x.pgn', encoder.encode('{只有说明} *'), 'PGN 文件里没有找到棋局'],
])('says what is wrong with %s', (name, bytes, message) => {
  // The name is matched too, so a plain Error with the same words would fail here.
  expect(() => readRecordFile(bytes, name, withoutGbk)).toThrow(expect.objectContaining({ name: 'RecordImportError', message }))
})

it('reads names with and without folders and extensions', () => {
  // Dots in folder names don't count, and the last dot alone ends the name.
  expect(['a/b.c/大师.对局.cbl', 'C:\\x\\y.pgn', '.pgn', 'a/'].map(recordBaseName)).toEqual(['大师.对局', 'y', '棋谱', '棋谱'])
  expect(['a.CBL', 'a.b/c', 'a.xml', 'a.doc', 'a.pgn.zip'].map(isAcceptedRecordName)).toEqual([true, true, true, false, false])
})

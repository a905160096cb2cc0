/*
 * Checks the CBR, CBL and CBF readers against small files built in memory. Trees are compared as
 * outline strings, with moves as four digits and notes in braces. Some tests then overwrite or cut
 * bytes, or vary the markup, to pin down where reading stops, what counts as dropped and which
 * message a refused file gives.
 */
import { expect, it } from 'vitest'
import { parsePosition, startPosition } from '@/rules/position'
import { readCbfRecord } from './cbf'
import { readCblLibrary } from './cbl'
import { readCbrRecord } from './cbr'
import { cbfText, cblFile, cbrFile, int32, outlineOf, sampleMoves, sampleOutline } from './testing/record-files'

it('reads both layouts of a game', () => {
  const record = readCbrRecord(cbrFile())
  expect(outlineOf(record.root)).toBe(sampleOutline)
  expect(record).toMatchObject({ format: 'cbr', title: '中炮', red: '甲', result: 3, start: startPosition, dropped: 0 })
  // The title 无标题 comes back as "", and in this layout red is "" too.
  const older = readCbrRecord(cbrFile({ layout: 'nibble', title: '无标题' }))
  expect(outlineOf(older.root)).toBe(sampleOutline)
  expect(older).toMatchObject({ title: '', red: '', result: 3 })
})

it('ends at a note that cannot be right', () => {
  const file = cbrFile()
  // With -1 at this place the root note and 7747 survive, and the rest of the game is left out
  // without an error.
  file.set(int32(-1), 2214 + 10 + 4)
  expect(outlineOf(readCbrRecord(file).root)).toBe('{中} 7747')
  expect(() => readCbrRecord(file.subarray(0, 2217))).toThrow('象棋桥棋谱数据不完整')
  expect(readCbrRecord(file.subarray(0, 2218)).root.children).toEqual([])
})

it('lists the games of a library and reads the chosen one', () => {
  // Slots 1, 2 and 3 yield no entry, so index 1 means the fifth slot: indexes count the listed
  // games. The library's title fills in for the empty one of the first record, while the record's
  // own 残局 wins over 别名.
  const file = cblFile([
    { record: cbrFile({ title: '' }), title: '第一局' },
    { flags: 0 },
    { flags: 2, record: cbrFile() },
    { record: new Uint8Array(8) },
    { record: cbrFile({ layout: 'nibble', title: '残局' }), title: '别名' },
  ])
  const library = readCblLibrary(file, '文件名')
  expect(library.name).toBe('文件名')
  expect(library.entries.map(({ index, title, red }) => [index, title, red])).toEqual([[0, '第一局', '甲'], [1, '残局', '']])
  expect(library.load(1)).toMatchObject({ format: 'cbl', title: '残局' })
  expect(outlineOf(library.load(1).root)).toBe(sampleOutline)
  expect(() => library.load(2)).toThrow('棋局不存在')
  expect(readCblLibrary(cblFile([{ record: cbrFile() }], '大师对局'), '').name).toBe('大师对局')
})

it('refuses a library without games', () => {
  expect(() => readCblLibrary(cblFile([{ flags: 0 }]), '')).toThrow('棋谱库里没有可读取的棋局')
  const file = cblFile([{ record: cbrFile() }])
  // These counts overwrite the same four bytes, so the file needs no reset between rounds.
  for (const count of [0, -1, 1000]) {
    file.set(int32(count), 60)
    expect(() => readCblLibrary(file, '')).toThrow('象棋桥棋谱库索引已损坏')
  }
})

it('reads the XML form', () => {
  const record = readCbfRecord(cbfText())
  expect(outlineOf(record.root)).toBe(sampleOutline)
  expect(record).toMatchObject({ format: 'cbf', title: '', red: 'A & B', result: 2, start: startPosition, dropped: 0 })
})

// end="1" stops the reading, and 0-0 gives its text to the root. 7747 without a hyphen is
// unreadable and takes the next move along, hence 2 dropped. Entities are decoded once, and
// &#x110000;, past the last code point, stays as written.
it.each([
  ['<Move value="77-47"/><Move value="70-62" end="1"/>', '7747 7062', 0],
  ['<Move value="0-0" end="1">说明</Move><Move value="77-47"/>', '{说明}', 0],
  ['<Move value="00-00"/><Move value="7747"/><Move value="70-62"/>', '', 2],
  ['<Move value="77-47">a &lt;&#x70AE;&#28846;&#x110000;&amp;lt; <![CDATA[<b>]]></Move>', '7747{a <炮炮&#x110000;&lt; <b>}', 0],
  ['<Move value="77-47" end="0"></Move><Move value="70-62">没有写完', '7747 7062', 0],
])('reads the moves %s', (moves, outline, dropped) => {
  const record = readCbfRecord(`<ChineseChessRecord><MoveList>${moves}</MoveList></ChineseChessRecord>`)
  expect([outlineOf(record.root), record.dropped]).toEqual([outline, dropped])
})

it('takes the position of the XML form', () => {
  const [root] = sampleMoves
  const withPosition = (fen: string) => readCbfRecord(cbfText([root], `<FEN>${fen}</FEN>`))
  expect(withPosition('3k5/9/9/9/9/9/9/9/9/4K4 B').start).toEqual(parsePosition('3k5/9/9/9/9/9/9/9/9/4K4 b'))
  expect(() => withPosition('3k5/9/4K4 w')).toThrow('棋谱局面（FEN）无效')
})

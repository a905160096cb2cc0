/*
 * Follows a page's move tree through the export: the exact PGN text, the choice of the main line,
 * the way back through the PGN reader, line filling, file names and the reasons that block an
 * export. Trees are built from a compact move list, and most are compared by their one-line
 * outline.
 */
import { describe, expect, it } from 'vitest'
import { parsePosition, startPosition } from '@/rules/position'
import { buildTreeFromServerMoves } from '@/rules/tree/build-tree'
import type { TreeNode } from '@/rules/tree/tree-node'
import { exportBlockReason } from './export-block'
import { emptyRecordHeader, type RecordHeader } from './game-record'
import { displayWidth } from './pgn-line-writer'
import { readPgnText } from './pgn-reader'
import { writePgnText } from './pgn-writer'
import { buildRecordExport, exportFileName, exportSourceToRecord } from './record-export'
import { recordToTreeNodes } from './record-tree'
import { outlineOf } from './testing/record-files'

/**
 * Months count from 0, so this is January 5, 09:03:07.
 */
const now = new Date(2026, 0, 5, 9, 3, 7)

function tree(moves: string, notes: Record<number, string> = {}): TreeNode[] {
  const list = Object.entries(notes).map(([id, note]) => ({ id: Number(id), note }))
  return buildTreeFromServerMoves(moves, list, startPosition)
}

/**
 * Each group begins with the step, the move's id and its parent's id. Move 8 is a red chariot
 * moving on Black's turn, there to be dropped.
 */
const nodes = tree('7747 1 0 0 7062 2 1 1 7967 3 2 2 1747 4 0 0 1022 5 4 1 1022 6 1 1 7967 7 6 2 8979 8 7 3', {
  0: '开局', 1: '中炮 {好}', 4: 'a\nb',
})

it('writes a game line by line', () => {
  const source = { nodes, start: startPosition, mainIds: [0, 1, 2, 3], meta: { title: '"甲"\n[乙]', red: '甲' } }
  const { text, ...rest } = buildRecordExport(source, now)
  // Of the eight moves seven stay. The file name loses the quotes and the line break but keeps the
  // square brackets, while the tags in the text get full-width ones.
  expect(rest).toEqual({ fileName: '甲 [乙].pgn', moves: 7, dropped: 1 })
  expect(text.split('\r\n')).toEqual([
    '[Game "Chinese Chess"]',
    '[Event "\'甲\' ［乙］"]',
    '[Date "2026.01.05"]',
    '[Red "甲"]',
    '[Black ""]',
    '[Result "*"]',
    '[Title "\'甲\' ［乙］"]',
    '{开局}',
    '1. 炮二平五 {中炮 ｛好｝}',
    '(1. 炮八平五 {a',
    'b} 马２进３)',
    '1. ... 马８进７',
    '(1. ... 马２进３ 2. 马二进三)',
    '2. 马二进三',
    '*',
    '',
  ])
})

// Without ids on screen 1022 still comes before 7062: its line is three moves long when lengths
// are compared, and 8979 is dropped only afterwards.
describe('the main line', () => {
  it.each([
    ['the one on screen', [0, 4, 5], '{开局} (1747{a\nb} 1022 | 7747{中炮 {好}} (1022 7967 | 7062 7967))'],
    ['else the longest', undefined, '{开局} (7747{中炮 {好}} (1022 7967 | 7062 7967) | 1747{a\nb} 1022)'],
  ])('is %s', (_, mainIds, outline) => {
    expect(outlineOf(exportSourceToRecord({ nodes, start: startPosition, mainIds }).root)).toBe(outline)
  })
})

it('goes out as text and comes back as the same tree', () => {
  const position = parsePosition('2bak4/4a4/4b4/p3p3p/2p3p2/2P6/P3P1P1P/4B4/4A4/2BAK4 b')
  // The notes hold signs that mean something in PGN outside braces: a semicolon, parentheses,
  // brackets and results.
  const blackFirst = buildTreeFromServerMoves('2425 1 0 0 4645 2 1 1 8384 3 2 2 4344 4 0 0 4645 5 4 1 4445 6 5 2 8685 7 5 2 0304 8 7 3', [
    { id: 0, note: '  说明; (不是变化) [x]' }, { id: 4, note: `${'很长的注解 '.repeat(30)}\r\n第二行` }, { id: 7, note: '1-0 *' },
  ], position)
  for (const source of [{ nodes, start: startPosition }, { nodes: blackFirst, start: position }]) {
    const record = exportSourceToRecord(source)
    const file = readPgnText(writePgnText(record), '')
    if (file.kind !== 'single') throw new Error('several games')
    expect(file.record.start).toEqual(record.start)
    expect(file.record.dropped).toBe(0)
    // The text changes two things for good: CRLF in a note comes back as LF, and braces come back
    // full-width.
    expect(outlineOf(file.record.root)).toBe(outlineOf(record.root).replaceAll('\r\n', '\n').replace('{好}', '｛好｝'))
    // Going through the page's tree and out again must change nothing, not even the order of
    // variations.
    expect(exportSourceToRecord({ ...source, nodes: recordToTreeNodes(record) }).root).toEqual(record.root)
  }
})

it('fills the lines of a long variation', () => {
  // Both chariots step out and back, so the four moves can be repeated as often as needed.
  const cycle = ['0908', '0001', '0809', '0100']
  const moves = Array.from({ length: 40 }, (_, i) => `${cycle[i % 4]} ${i + 2} ${i ? i + 1 : 0} 0`)
  const { text } = buildRecordExport({ nodes: tree(`7747 1 0 0 ${moves.join(' ')}`), start: startPosition, mainIds: [1] })
  // Cuts off what stands before the variation, and at the end its unfilled last line, the result
  // and the empty piece after the last line break.
  const widths = text.split('\r\n').slice(7, -3).map(displayWidth)
  expect(widths).toHaveLength(5)
  // A move is 8 columns wide and 9 with its space, so a line of 69 or less would have had room for
  // another.
  expect(Math.min(...widths)).toBeGreaterThan(78 - 9)
  expect(Math.max(...widths)).toBeLessThanOrEqual(78)
})

// A player's name goes before the event, and a title of nothing but dots falls back to date and
// time.
it.each<[Partial<RecordHeader>, string]>([
  [{ title: ' ..第1局: 甲/乙?  终. ' }, '第1局 甲 乙 终.pgn'],
  [{ black: '乙', event: '联赛' }, '红方 对 乙.pgn'],
  [{ event: '联赛' }, '联赛.pgn'],
  [{ title: '长'.repeat(70) }, `${'长'.repeat(60)}.pgn`],
  [{ title: '...' }, '棋谱-20260105-090307.pgn'],
])('names the file of %o', (header, name) => {
  expect(exportFileName({ ...emptyRecordHeader(), ...header }, now)).toBe(name)
})

it('says which stored records stay in the app', () => {
  const lesson = '课程棋谱和他人创建的棋谱不支持导出'
  // The second argument lifts the block of source 1 but not that of onlinesource 8.
  expect([
    exportBlockReason(null, false), exportBlockReason({ onlinesource: '8' }, true), exportBlockReason({ source: 1 }, false),
    exportBlockReason({ source: 1 }, true), exportBlockReason({ source: 2, onlinesource: 3 }, false),
  ]).toEqual(['', '练习存档的棋谱不支持导出', lesson, '', ''])
})

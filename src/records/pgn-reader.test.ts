/*
 * Runs PGN texts through readPgnText and compares the trees as outlines, where a bar parts the
 * alternatives. The cases cover how moves are written, what is lost after an unreadable one, which
 * tags count and where one game ends and the next begins.
 */
import { describe, expect, it } from 'vitest'
import { startBoardFen } from '@/rules/fen'
import { formatPosition, startPosition } from '@/rules/position'
import type { GameRecord } from './game-record'
import { readPgnText } from './pgn-reader'
import { outlineOf, pgnText, sampleOutline } from './testing/record-files'

function readGame(text: string): GameRecord {
  const file = readPgnText(text, '')
  // A text that splits into several games fails here with their number.
  if (file.kind !== 'single') throw new Error(`${file.entries.length} games`)
  return file.record
}

it('reads a game', () => {
  const record = readGame(pgnText.replaceAll('\n', '\r\n'))
  expect(outlineOf(record.root)).toBe(sampleOutline)
  expect(record).toMatchObject({
    format: 'pgn', title: '', event: '甲级联赛', date: '2026', red: '甲', black: '乙', result: 1, ecco: '',
    start: startPosition, dropped: 0,
  })
})

describe('moves', () => {
  // The h2e2 repeated in a variation joins the node already there, so {x} lands on 7747. After
  // 炮九平九 the bad move, b9c7 and h0g2 count as dropped, 3 in all. In a variation the loss ends with
  // its closing parenthesis, and h9g7 is read again.
  it.each([
    ['every way to number them', '1.炮二平五 1... 马８进７ 2、马二进三 2… $14 车９平８', '7747 7062 7967 8070', 0],
    ['notes', '{a}{#12,-30#} h2e2 ; b\r\n{c\r\nd} h9g7 * {局后} b0c2', '{a} 7747{b\nc\nd} 7062', 0],
    ['variations', 'h2e2 (b2e2 h9g7 (b9c7)) (h2e2 {x}) h9g7', '(7747{x} 7062 | 1747 (7062 | 1022))', 0],
    ['an unreadable move of the main line', 'h2e2 炮九平九 (b9c7) h0g2', '7747', 3],
    ['an unreadable move of a variation', 'h2e2 (b2e2 x {y} (z) h0g2) h9g7', '(7747 7062 | 1747)', 3],
    ['stray brackets', 'h2e2 ) } ] [x] h9g7 ((', '7747 7062', 0],
    ['a word of any length', `h2e2 ${'!'.repeat(200_000)}x`, '7747', 1],
  ])('reads %s', (_, moves, outline, dropped) => {
    const record = readGame(`[Event ""]\n${moves}`)
    expect([outlineOf(record.root), record.dropped]).toEqual([outline, dropped])
  })

  it('lets the other side begin when the named one cannot', () => {
    // The FEN names red, but 将４进１ is a move of black, so the start turns to b. Where neither side
    // can read a move, as with x y, the named side stays.
    const turned = readGame('[FEN "3k5/9/9/9/9/9/9/9/9/4K4 w"]\n1. 将４进１ 帅五进一')
    expect([formatPosition(turned.start), outlineOf(turned.root)]).toEqual(['3k5/9/9/9/9/9/9/9/9/4K4 b', '3031 4948'])
    const unreadable = readGame(`[FEN "${startBoardFen} b"]\nx y`)
    expect(unreadable).toMatchObject({ start: { ...startPosition, side: 'black' }, dropped: 2 })
  })
})

describe('headers', () => {
  // The malformed Event tags are ignored without splitting the text, and a Result tag wins over
  // the sign after the moves.
  it.each([
    ['[Title "a \\"b\\" \\\\ c"] [Opening "x"]', { title: 'a "b" \\ c' }],
    ['[Opening "中炮"] [White "甲"] [Date "????.??.??"]', { title: '中炮', red: '甲', date: '' }],
    ['[Event "a" b] [Event"c"] [Event "d"e"] [Event "f\\"] [Red "甲"]', { event: '', red: '甲' }],
    ['[Result "1-0"] h2e2 *', { result: 1 }],
    ['[Event ""] h2e2 ½-½', { result: 3 }],
    ['[Result "constructor"] h2e2 0-1', { result: 4 }],
  ])('reads %s', (text, header) => {
    expect(readGame(text)).toMatchObject(header)
  })
})

it('tells the games of a text apart', () => {
  // h9g7 comes after 0-1 and is ignored, $1 doesn't part the two tags of game b, and c counts as a
  // game through its tag alone.
  const text = 'h2e2 1-0 {x} [Event "a"][Red "甲"] h2e2 [Event "b"] $1 [Red "乙"]\n1. b2e2 0-1 h9g7 [Event "c"]'
  const library = readPgnText(text, '名局')
  if (library.kind !== 'library') throw new Error('one game')
  expect(library.name).toBe('名局')
  expect(library.entries.map(({ index, event, red, result }) => [index, event, red, result])).toEqual([
    [0, '', '', 1], [1, 'a', '甲', 4], [2, 'b', '乙', 2], [3, 'c', '', 4],
  ])
  expect(library.entries.map(({ index }) => outlineOf(library.load(index).root))).toEqual(['7747', '7747', '1747', ''])
  expect(() => library.load(4)).toThrow('棋局不存在')
  expect(readPgnText('{前言} [Event "a"] h2e2', '').kind).toBe('single')
})

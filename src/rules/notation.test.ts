/*
 * Tests the reading and writing of notation, and each against the other. Fixed tables cover the
 * spellings that must be read as one move, the words that tell like pieces on a file apart, and
 * input that must yield nothing. The last test plays seeded random games and demands that the text
 * of every legal move reads back as the same step, which reaches positions beyond the tables.
 */
import { describe, expect, it } from 'vitest'
import { legalMoves } from './legality'
import { toDigitMove } from './move-text'
import { parseMoveNotation, stepToChinese, stepToNotation, toChineseNotation } from './notation'
import { parsePosition, positionAfter, startPosition } from './position'

describe('parseMoveNotation', () => {
  it.each([
    ['炮二平五', '1. 炮二平五!', '12、砲 ２ 平 5？！', 'C2.5', 'C2=5', 'c2.5', 'h2e2', 'H2-E2'],
  ])('reads the central cannon in every spelling', (...texts) => {
    // The text stands on both sides so that a failure shows which spelling broke.
    for (const text of texts) expect([text, parseMoveNotation(text, startPosition)]).toEqual([text, '7747'])
  })

  it.each([
    ['马８进７', 'black', '7062'],
    ['马8进7', 'black', '7062'],
    ['H8+7', 'black', '7062'],
    ['h2e3', 'red', null],
    ['h2e2', 'black', null],
    ['炮二平', 'red', null],
    ['车一进三', 'red', null],
    ['1.', 'red', null],
    ['constructor', 'red', null],
  ] as const)('reads %s for %s', (text, side, step) => {
    expect(parseMoveNotation(text, { ...startPosition, side })).toBe(step)
  })

  it('takes the foremost piece that can make the move', () => {
    const position = parsePosition('3k5/9/4R4/9/4R4/9/9/9/9/5K3')
    // Both chariots are on file five and either could go sideways; the one on row 2 is taken, as
    // it is nearer black.
    expect(parseMoveNotation('车五平六', position)).toBe('4232')
    expect(parseMoveNotation('车五退一', position)).toBe('4243')
    expect(parseMoveNotation('-R+1', position)).toBe('4443')
    expect(parseMoveNotation('R-.6', position)).toBe('4434')
  })
})

describe('toChineseNotation', () => {
  it.each([
    ['two chariots', '3k5/9/4R4/9/4R4/9/9/9/9/5K3', '4232 4434', '前车平六 后车平六'],
    ['three chariots', '3k5/9/4R4/9/4R4/9/4R4/9/9/5K3', '4243 4434 4636', '前车退一 中车平六 后车平六'],
    ['two advisors', '3k5/9/9/9/9/9/9/3A5/9/3AK4', '3748 3948', '仕六退五 仕六进五'],
    ['pawns on two files', '3k5/9/2P3P2/9/2P3P2/9/9/9/9/5K3', '6261 6463 2221 2423', '一兵进一 二兵进一 三兵进一 四兵进一'],
    ['four pawns on a file', '3k5/P8/P8/P8/P8/9/9/9/9/5K3', '0100 0212 0414', '一兵进一 二兵平八 四兵平八'],
    ['black pawns', '3k5/9/9/9/9/9/p8/9/p8/5K3', '0616 0809', '后卒平２ 前卒进１'],
  ])('tells %s apart', (_, fen, steps, texts) => {
    // Only the case with black pawns has a lower-case p in its position, so that one gives black
    // the move.
    const position = parsePosition(`${fen} ${fen.includes('p') ? 'b' : 'w'}`)
    expect(steps.split(' ').map((step) => toChineseNotation(position, step))).toEqual(texts.split(' '))
  })

  it('has no text for what is no move of the side', () => {
    // In turn: an empty square, a black piece on red's turn, a file beyond 8, and a text one digit
    // short.
    for (const step of ['4445', '7070', '9999', '774']) expect(toChineseNotation(startPosition, step)).toBeNull()
  })
})

it('writes coordinates where the text would read as another move', () => {
  const advisors = parsePosition('3k5/9/9/9/9/9/9/3A5/4K4/3A5')
  // The advisor's target holds its own general, so the Chinese text reads back as no move.
  expect(stepToNotation(advisors, '3948')).toBe('D0-E1')
  expect(stepToNotation(startPosition, '7747')).toBe('炮二平五')
  expect(stepToNotation(startPosition, '9747')).toBe('')
})

it('names a move of either side', () => {
  expect(['h7e7', 7747, 'x', 'e4e5'].map((move) => stepToChinese(startPosition.board, move))).toEqual(['炮８平５', '炮二平五', '', ''])
})

it('reads back every move of random games', () => {
  // A fixed seed makes the games the same in each run, and the products stay below 2^53, so the
  // arithmetic is exact.
  let seed = 7
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % below
  }
  for (let game = 0; game < 2; game += 1) {
    let position = startPosition
    for (let ply = 0; ply < 120; ply += 1) {
      const moves = legalMoves(position)
      if (!moves.length) break
      const steps = moves.map(toDigitMove)
      const texts = steps.map((step) => stepToNotation(position, step))
      expect(texts.map((text) => parseMoveNotation(text, position))).toEqual(steps)
      position = positionAfter(position, moves[random(moves.length)])
    }
  }
})

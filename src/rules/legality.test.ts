/*
 * Checks the move rules on positions given as FEN text, through the exported functions only.
 * Whole-tree counts catch errors anywhere in move generation, while small boards pin single rules.
 * Results are compared as ordered lists, so a change in the order of steps or of scanning fails
 * here too.
 */
import { describe, expect, it } from 'vitest'
import { parseFenBoard, startBoardFen } from './fen'
import { exposesOwnGeneral, hasLegalMove, isLegalMove, isSideInCheck, legalMoves, legalTargets } from './legality'
import { parsePosition, positionAfter, startPosition, type Position } from './position'

/**
 * Depth 1 counts the moves without playing them. Start at 1 or more, as 0 would miss that stop.
 */
function countLines(position: Position, depth: number): number {
  const moves = legalMoves(position)
  return depth === 1 ? moves.length : moves.reduce((sum, move) => sum + countLines(positionAfter(position, move), depth - 1), 0)
}

/**
 * Each target is x then y, with y counted from the top row: `27` is x 2, y 7.
 */
function targetsOf(fen: string, x: number, y: number): string {
  return legalTargets(parseFenBoard(fen), { x, y }).map((point) => `${point.x}${point.y}`).join(' ')
}

it('finds every line from the start position', () => {
  expect([1, 2, 3].map((depth) => countLines(startPosition, depth))).toEqual([44, 1920, 79666])
})

it('lists moves by rows from the top', () => {
  expect(legalMoves(startPosition).slice(0, 3)).toEqual(['a3a4', 'c3c4', 'e3e4'])
  expect(legalMoves({ ...startPosition, side: 'black' })[0]).toBe('a9a8')
})

describe('legalTargets', () => {
  // The cannon slides to 17, can't land on its own pawn at 27, and takes the chariot at 47 over
  // that one screen; the horse at 67 lies behind two.
  it.each([
    ['horse, one leg blocked', '4k4/9/9/9/9/9/9/4P4/4N4/3K5', 4, 8, '27 29 67 69'],
    ['elephant at the river, one eye blocked', '3k5/9/9/9/9/2B6/3P5/9/9/4K4', 2, 5, '07'],
    ['cannon behind a screen', '5k3/9/9/9/9/9/9/C1P1r1n2/9/3K5', 0, 7, '06 05 04 03 02 01 00 08 09 17 47'],
    ['pawn before the river', '3k5/9/9/9/9/4P4/9/9/9/4K4', 4, 5, '44'],
    ['pawn after the river', '3k5/9/9/9/4P4/9/9/9/9/4K4', 4, 4, '43 34 54'],
    ['black pawn after the river', '3k5/9/9/9/9/4p4/9/9/9/5K3', 4, 5, '46 35 55'],
    ['advisor in the corner', '3k5/9/9/9/9/9/9/3A5/9/4K4', 3, 7, '48'],
    ['an empty point', startBoardFen, 4, 4, ''],
    ['a point off the board', startBoardFen, 4, 10, ''],
  ])('%s', (_, fen, x, y, targets) => {
    expect(targetsOf(fen, x, y)).toBe(targets)
  })

  it('refuses to open the file between the generals, which is no check', () => {
    const board = parseFenBoard('4k4/9/9/9/4R4/9/9/9/9/4K4')
    const [from, aside] = [{ x: 4, y: 4 }, { x: 0, y: 4 }]
    expect(legalTargets(board, from).every(({ x }) => x === 4)).toBe(true)
    expect(exposesOwnGeneral(board, from, aside)).toBe(true)
    // False because a chariot can't move so at all, not because its general stays covered.
    expect(exposesOwnGeneral(board, from, { x: 0, y: 0 })).toBe(false)
    expect(isLegalMove(board, from, aside)).toBe(false)
    expect(isSideInCheck(parseFenBoard('4k4/9/9/9/9/9/9/9/9/4K4'), 'red')).toBe(false)
  })
})

it('knows mate, stalemate and a missing general', () => {
  const of = (text: string) => {
    const position = parsePosition(text)
    return [isSideInCheck(position.board, position.side), hasLegalMove(position)]
  }
  expect(of('3k1R3/4R4/9/9/9/9/9/9/9/4K4 b')).toEqual([true, false])
  expect(of('3k1R3/4R4/9/9/9/9/9/9/9/4K4 w')).toEqual([false, true])
  // The pawn covers both 40 and 31, the only palace points the general could step to, but not 30
  // where it stands.
  expect(of('3k5/4P4/9/9/9/9/9/9/9/4K4 b')).toEqual([false, false])
  // Without a general the side counts as in check after any move, so even a free chariot has no
  // legal one.
  expect(of('3k5/9/9/9/9/9/9/9/9/R8 w')).toEqual([true, false])
})

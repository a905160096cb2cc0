import { describe, expect, it } from 'vitest'
import { otherSide, type RowBoard, type Side } from './board'
import { formatFenBoard, parseFenBoard, startBoardFen } from './fen'
import {
  exposesOwnGeneral, hasLegalMove, isGeneralInCheck, isLegalMove, isSideInCheck, legalTargets,
  listLegalMovesIccs, makeBoardMove, unmakeBoardMove,
} from './legality'
import { parseIccsMove } from './move-text'

const start = parseFenBoard(startBoardFen)

function countLines(board: RowBoard, side: Side, depth: number): number {
  const moves = listLegalMovesIccs(board, side)
  if (depth === 1) return moves.length
  return moves.reduce((sum, move) => {
    const { from, to } = parseIccsMove(move)!
    const piece = board[from.y][from.x]
    const captured = makeBoardMove(board, from.x, from.y, to.x, to.y)
    const lines = countLines(board, otherSide(side), depth - 1)
    unmakeBoardMove(board, from.x, from.y, to.x, to.y, captured, piece)
    return sum + lines
  }, 0)
}

function targetsOf(fen: string, x: number, y: number): string {
  return legalTargets(parseFenBoard(fen), { x, y }).map((point) => `${point.x}${point.y}`).join(' ')
}

it('finds every line from the start position', () => {
  expect([1, 2, 3].map((depth) => countLines(start, 'red', depth))).toEqual([44, 1920, 79666])
  expect(formatFenBoard(start)).toBe(startBoardFen)
})

it('lists moves by rows from the top', () => {
  expect(listLegalMovesIccs(start, 'red').slice(0, 3)).toEqual(['a3a4', 'c3c4', 'e3e4'])
  expect(listLegalMovesIccs(start, 'black')[0]).toBe('a9a8')
  expect(listLegalMovesIccs(start, 'green')).toEqual([])
})

describe('legalTargets', () => {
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
    expect(exposesOwnGeneral(board, from, { x: 0, y: 0 })).toBe(false)
    expect(isLegalMove(board, from, aside)).toBe(false)
    expect(isSideInCheck(parseFenBoard('4k4/9/9/9/9/9/9/9/9/4K4'), 'red')).toBe(false)
  })
})

it('knows mate, stalemate and a missing general', () => {
  const mate = parseFenBoard('3k1R3/4R4/9/9/9/9/9/9/9/4K4')
  expect([isSideInCheck(mate, 'black'), hasLegalMove(mate, 'black'), hasLegalMove(mate, 'red')]).toEqual([true, false, true])
  const stalemate = parseFenBoard('3k5/4P4/9/9/9/9/9/9/9/4K4')
  expect([isSideInCheck(stalemate, 'black'), hasLegalMove(stalemate, 'black')]).toEqual([false, false])
  const headless = parseFenBoard('3k5/9/9/9/9/9/9/9/9/R8')
  expect([isGeneralInCheck(headless, true), hasLegalMove(headless, 'red')]).toEqual([true, false])
})

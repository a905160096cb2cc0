/*
 * Pins that board texts survive reading and writing, and that broken ones still give ten rows of
 * nine cells.
 */
import { describe, expect, it } from 'vitest'
import { emptyBoard } from './board'
import { formatFenBoard, parseFenBoard, startBoardFen } from './fen'

describe('parseFenBoard', () => {
  it('reads what formatFenBoard writes', () => {
    for (const fen of [startBoardFen, '4k4/9/9/9/9/9/9/9/9/4K4', formatFenBoard(emptyBoard())]) {
      expect(formatFenBoard(parseFenBoard(`${fen} b - - 0 1`))).toBe(fen)
    }
  })

  it('takes what it can of a broken text', () => {
    // Taking out one "/9" leaves nine rows, and then nothing is read at all.
    for (const text of [undefined, null, '', startBoardFen.replace('/9', '')]) expect(parseFenBoard(text)).toEqual(emptyBoard())
    // The K would be a tenth cell and 99p starts at 18, so both are dropped.
    const board = parseFenBoard(`rnbakabnrK/8?/7RN/99p/0p${'/9'.repeat(5)}`)
    expect(board[0].join('')).toBe('rnbakabnr')
    expect(board[1][8]).toBe('?')
    expect(board[3].every((cell) => cell === '')).toBe(true)
    expect(board[4][0]).toBe('p')
    expect(board.every((row) => row.length === 9)).toBe(true)
  })
})

import { describe, expect, it } from 'vitest'
import { emptyBoard } from './board'
import { formatFenBoard, parseFenBoard, sideOfPosition, startBoardFen, validateFenText } from './fen'
import { startFen } from './position'

describe('parseFenBoard', () => {
  it('reads what formatFenBoard writes', () => {
    for (const fen of [startBoardFen, '4k4/9/9/9/9/9/9/9/9/4K4', formatFenBoard(emptyBoard())]) {
      expect(formatFenBoard(parseFenBoard(`${fen} b - - 0 1`))).toBe(fen)
    }
  })

  it('takes what it can of a broken text', () => {
    for (const text of [undefined, null, '', startBoardFen.replace('/9', '')]) expect(parseFenBoard(text)).toEqual(emptyBoard())
    const board = parseFenBoard(`rnbakabnrK/8?/7RN/99p/0p${'/9'.repeat(5)}`)
    expect(board[0].join('')).toBe('rnbakabnr')
    expect(board[1][8]).toBe('?')
    expect(board[3].every((cell) => cell === '')).toBe(true)
    expect(board[4][0]).toBe('p')
    expect(board.every((row) => row.length === 9)).toBe(true)
  })
})

it('takes only "b" as black to move', () => {
  expect([`${startBoardFen} b`, startFen, startBoardFen, ''].map(sideOfPosition)).toEqual([
    'black', 'red', 'red', 'red',
  ])
})

describe('validateFenText', () => {
  it.each([
    [`${startBoardFen}%20r`, 'w'],
    [`  ${startBoardFen}+B - - 0 1\n`, 'b'],
    [startBoardFen.replace('/9', '\r\n/9'), 'w'],
  ])('accepts %j', (text, side) => {
    expect(validateFenText(text)).toEqual({ valid: true, error: '', boardPart: startBoardFen, side })
  })

  const illegal = '棋盘含非法字符（只允许数字 1-9 与 kabnrcp / KABNRCP）'
  it.each([
    [' + ', '请输入 FEN'],
    [`${startBoardFen} x`, '走子方只能是 w（红先）或 b（黑先）'],
    ['9/9', '棋盘应为 10 行（以 / 分隔）'],
    [startBoardFen.replace('/9/', '/09/'), illegal],
    [startBoardFen.replace('/9/', '//'), illegal],
    [startBoardFen.replace('/9/', '/8/').replace('1C5C1', 'x'), '每行须恰好 9 格（数字为连续空格数）'],
    [startBoardFen.replace('K', '1'), '必须同时有红帅（K）与黑将（k）'],
    [startBoardFen.replace('/9/', '/R8/'), '棋子 R 有 3 个，最多 2 个'],
    [startBoardFen.replace('/9/', '/pPP6/'), '棋子 P 有 7 个，最多 5 个'],
  ])('refuses %j', (text, error) => {
    expect(validateFenText(text)).toEqual({ valid: false, error, boardPart: '', side: 'w' })
  })
})

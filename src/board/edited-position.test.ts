/*
 * Runs position texts through three stages: reading them into one normal form, judging whether a
 * game can start from them, and asking the server's table of endings, which a mocked call stands
 * for here.
 */
import { describe, expect, it, vi } from 'vitest'
import { startBoardFen } from '@/rules/fen'
import { startFen } from '@/rules/position'
import { normalizeFenText } from '@/rules/position-text'
import { checkOpeningNotInCheck, validateEditFen, validateEndgameDbFen } from './edited-position'

describe('a position text', () => {
  it('is read with whatever side and counters follow it', () => {
    // Six ways to write red's turn; all of them must come out as the same start text, with the
    // counters gone.
    const red = ['w', 'W', 'w - - 0 1', 'r', 'red', 'w b'].map((side) => `${startBoardFen} ${side}`)
    for (const text of [...red, `${startBoardFen}%20red`, ` ${startBoardFen}\n w `]) expect(normalizeFenText(text)).toBe(startFen)
    // A plus sign counts as a space, as in a query string.
    expect(normalizeFenText(`${startBoardFen}+b+-+-+3+7`)).toBe(`${startBoardFen} b`)
  })

  it('is refused when it is no whole board', () => {
    const rows = startBoardFen.split('/')
    const with2nd = (row: string) => `${[rows[0], row, ...rows.slice(2)].join('/')} w`
    // In turn: no text, no side, an eleventh row, rows of eight and of ten columns, an unknown
    // letter, a zero, and a missing general, which a K behind the side can't replace.
    const broken = [null, '', startBoardFen, `${startBoardFen}/9 w`, with2nd('8'), with2nd('91'), with2nd('x8'), with2nd('0R8'), `${startBoardFen.replace('K', '1')} w K`]
    expect(broken.map(normalizeFenText)).toEqual(broken.map(() => null))
  })
})

describe('an edited position', () => {
  it.each([
    ['3k5/9/9/9/9/9/9/9/9/4K4 w', ''],
    ['4k4/9/9/9/9/9/9/9/9/4K4 w', 'FEN 校验失败：将帅照面'],
    ['3k5/9/9/9/9/9/9/9/3K5/4K4 w', 'FEN 校验失败：局面不合法'],
    ['3k5/9/9/9/9/9/9/9/R8/4K4', 'FEN 校验失败：局面不合法'],
    ['3k5/9/9/9/9/1b7/9/9/9/4K4 w', '象不能过河，且只能落象眼位'],
    ['3k5/9/9/9/9/9/9/9/RRR6/4K4 w', '俥最多 2 个'],
    ['3k5/9/9/p8/p8/9/9/9/9/4K4 w', '同列未过河的卒不可前后相邻'],
  ])('%s: %s', (text, error) => {
    expect(validateEditFen(text)).toEqual(error ? { ok: false, error } : { ok: true, fen: text })
  })

  it('begins with no general to be taken', () => {
    // The rook looks up an open column at the black general. With red to move black is the waiting
    // side and is refused; with black to move the check is allowed.
    const attacked = '3k5/9/9/9/9/9/9/9/3R5/4K4'
    expect(checkOpeningNotInCheck(`${attacked} w`)).toEqual({ ok: false, error: '开局不能将' })
    expect(checkOpeningNotInCheck(`${attacked} b`).ok).toBe(true)
  })

  it('is asked for in the table of endings, where a failed call is not a missing position', async () => {
    const fen = '3k5/9/9/9/9/9/9/9/R8/4K4 w'
    const callApiAsUser = vi.fn()
      .mockResolvedValueOnce({ errno: 0, data: 1 })
      .mockResolvedValueOnce({ errno: 0, data: 0 })
      .mockResolvedValueOnce({ errno: -1, message: '未登录' })
      .mockRejectedValueOnce(new Error('offline'))
    const results = [{ ok: true, fen }, ...['残局库未收录该局面', '未登录', ''].map((error) => ({ ok: false, error }))]
    // One at a time, since the mock hands out its four replies in order of the calls.
    for (const result of results) expect(await validateEndgameDbFen({ callApiAsUser }, fen)).toEqual(result)
  })
})

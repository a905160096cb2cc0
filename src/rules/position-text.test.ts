/*
 * Runs one start board through both readers of position text: the lenient one, which answers null
 * for what it can't use, and the strict one, which names the fault. Accepted texts vary the
 * spacing, the side letter and what trails it, and refused ones are mostly damaged copies of that
 * board.
 */
import { describe, expect, it } from 'vitest'
import { startBoardFen } from './fen'
import { startPosition } from './position'
import { checkPositionText, readPositionText } from './position-text'

const blackFirst = { ...startPosition, side: 'black' }

describe('a position from outside', () => {
  it('is read with whatever side and counters follow it', () => {
    const red = ['w', 'W', 'w - - 0 1', 'r', 'red', 'w b'].map((side) => `${startBoardFen} ${side}`)
    for (const text of [...red, `${startBoardFen}%20red`, ` ${startBoardFen}\n w `]) expect(readPositionText(text)).toEqual(startPosition)
    for (const text of [`${startBoardFen}+b+-+-+3+7`, `${startBoardFen} B - - 3 7`]) expect(readPositionText(text)).toEqual(blackFirst)
    // The second argument only fills a gap: a side written in the text wins over it.
    expect([startBoardFen, `${startBoardFen} w`].map((text) => readPositionText(text, 'black'))).toEqual([blackFirst, startPosition])
  })

  it('is refused when it is no whole board', () => {
    const rows = startBoardFen.split('/')
    const with2nd = (row: string) => `${[rows[0], row, ...rows.slice(2)].join('/')} w`
    // The bare board fails only because no side is given. `91` makes 10 points, while `x8` makes 9
    // and falls to its letter. The trailing `K` can't stand in for the missing general, since only
    // the board part is searched.
    const broken = [null, '', startBoardFen, `${startBoardFen}/9 w`, with2nd('8'), with2nd('91'), with2nd('x8'), with2nd('0R8'), `${startBoardFen.replace('K', '1')} w K`]
    expect(broken.map((text) => readPositionText(text))).toEqual(broken.map(() => null))
  })
})

describe('the strict reading', () => {
  it.each([
    [`${startBoardFen}%20r`, startPosition],
    [`  ${startBoardFen}+B - - 0 1\n`, blackFirst],
    [startBoardFen.replace('/9', '\r\n/9'), startPosition],
  ])('accepts %j', (text, position) => {
    expect(checkPositionText(text)).toEqual({ position, error: '' })
  })

  const illegal = '棋盘含非法字符（只允许数字 1-9 与 kabnrcp / KABNRCP）'
  // The first fault found is the one reported. With `/8/` in the second row and `x` further down,
  // the short row is named before the bad letter is reached. In the last case both `P` and `p`
  // exceed 5, but capitals are counted first.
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
    expect(checkPositionText(text)).toEqual({ position: null, error })
  })
})

/*
 * Checks how raw library replies become rows, and when a library move may be played for the
 * computer. The samples mix good rows with malformed ones on purpose, so each expected list shows
 * both the conversion and what is dropped.
 */
import { expect, it } from 'vitest'
import { startPosition } from '../position'
import { autoMoveStep, parseEndingRows, parseLibraryRows } from './library-row'

it('reads the rows of master and opening libraries', () => {
  const cannon = { step4: '7747', moveCn: '炮二平五' }
  // In the first row the fifth cell is 0, so the score comes from the sixth, 42; "x" counts as 0
  // losses. The second has no sixth cell and ends with a null score.
  const result = [['h2e2', 10, '5', 'x', 0, 42], [7747, 10, 5, 5, 0], ['?', 1, 1, 1], 'x', []]
  expect(parseLibraryRows({ type: 0, result, followed: 'h2e2' }, startPosition)).toEqual([
    { ...cannon, win: 10, draw: 5, loss: 0, score: 42, isFollowed: true },
    { ...cannon, win: 10, draw: 5, loss: 5, score: null, isFollowed: true },
  ])
  const master = [{ move: 'h2e2', result: { w: 3, h: 2, l: 1 }, score: 9 }, { move: '4443' }, null]
  expect(parseLibraryRows(master, startPosition)).toEqual([
    { ...cannon, win: 3, draw: 2, loss: 1, score: 9, isFollowed: false },
    { step4: '4443', moveCn: '4443', win: 0, draw: 0, loss: 0, score: null, isFollowed: false },
  ])
})

it('reads the rows of ending tables', () => {
  const result = [['h2e2', 0, '胜', '杀-7'], ['h2e2', 0, '和', '杀-7'], ['h2e2', 0, '负'], ['h2', 0, '胜']]
  const read = (movesIndex?: number) => parseEndingRows({ type: 2, result, movesIndex }, startPosition, 'red')
  // Seven plies to mate make ceil(7 / 2) = 4 moves; a draw gives 0 even with a mate text.
  expect(read(2).map(({ resultText, sha }) => [resultText, sha])).toEqual([['红胜', 4], ['红和', 0], ['红负', 0]])
  expect([read(1)[0].resultText, read()[0].resultText]).toEqual(['黑胜', '胜'])
})

it('lets the opening book play five rounds', () => {
  const row = { step4: '7747' }
  const reply = (movesIndex?: number, isAiPlay: unknown = true) => ({ movesIndex, params: { isAiPlay } })
  // Ply 10 is still round 5, ply 11 is round 6, and an unknown ply counts as past the limit.
  expect([10, 11, undefined].map((plies) => autoMoveStep(reply(plies), row, 'opening'))).toEqual(['7747', '', ''])
  expect(autoMoveStep(reply(11), row, 'ending')).toBe('7747')
  expect([autoMoveStep(reply(1, 1), row, 'opening'), autoMoveStep(reply(1), undefined, 'ending')]).toEqual(['', ''])
})

/*
 * Pairs positions with the exact message a user gets, or null when a game can start.
 */
import { expect, it } from 'vitest'
import { parsePosition } from './position'
import { startPositionFault } from './start-position'

// The last two differ only in the turn: the rook's check is a fault when red is to move.
it.each([
  ['3k5/9/9/9/9/9/9/9/9/4K4 w', null],
  ['4k4/9/9/9/9/9/9/9/9/4K4 w', 'FEN 校验失败：将帅照面'],
  ['3k5/9/9/9/9/9/9/9/3K5/4K4 w', 'FEN 校验失败：局面不合法'],
  ['3k5/9/9/9/9/1b7/9/9/9/4K4 w', '象不能过河，且只能落象眼位'],
  ['3k5/9/9/9/9/9/9/9/RRR6/4K4 w', '俥最多 2 个'],
  ['3k5/9/9/p8/p8/9/9/9/9/4K4 w', '同列未过河的卒不可前后相邻'],
  ['3k5/9/9/9/9/9/9/9/3R5/4K4 w', '开局不能将'],
  ['3k5/9/9/9/9/9/9/9/3R5/4K4 b', null],
])('%s: %s', (text, fault) => {
  expect(startPositionFault(parsePosition(text))).toBe(fault)
})

/*
 * Checks the squares allowed to a piece letter and the wording of a refusal, then the rule against
 * two uncrossed pawns in line.
 */
import { expect, it } from 'vitest'
import { parseFenBoard } from './fen'
import { isPlacementLegal, placementRuleMessage, tandemPawnMessage } from './placement'

it.each([
  ['K', 4, 8, ''], ['K', 4, 2, '帅只能在红方九宫内'],
  ['a', 4, 1, ''], ['a', 4, 0, '士只能在黑方九宫斜线格'],
  ['B', 4, 7, ''], ['B', 2, 4, '相不能过河，且只能落相眼位'],
  ['P', 1, 4, ''], ['P', 4, 6, ''], ['P', 1, 6, '兵未过河前只能在奇数列'], ['P', 4, 7, '兵不能退回己方底三行'],
  ['p', 1, 5, ''], ['p', 1, 4, '卒未过河前只能在奇数列'], ['p', 4, 2, '卒不能退回己方底三行'],
  ['R', 8, 0, ''],
])('lets %s stand on (%i, %i) or says why not: %j', (letter, x, y, message) => {
  // An empty message in the table stands for a legal square.
  expect(isPlacementLegal(letter, x, y) ? '' : placementRuleMessage(letter, x, y)).toBe(message)
})

it('refuses two uncrossed pawns one behind the other', () => {
  const board = parseFenBoard('9/9/9/4p4/9/9/4P4/9/9/9')
  expect(tandemPawnMessage(board, 'P', 4, 5)).toBe('同列未过河的兵不可前后相邻')
  expect(tandemPawnMessage(board, 'p', 4, 4)).toBe('同列未过河的卒不可前后相邻')
  // The pawn on row 6 is itself the one being moved, so it doesn't block row 5.
  expect(tandemPawnMessage(board, 'P', 4, 5, { x: 4, y: 6 })).toBeNull()
  expect(tandemPawnMessage(board, 'P', 4, 4)).toBeNull()
  expect(tandemPawnMessage(board, 'R', 4, 5)).toBeNull()
})

/*
 * Checks the fallback for numbers, the cleaning of names and the floor under small shares.
 */
import { expect, it } from 'vitest'
import { cleanText, numberOr, ratioOrMin } from './value'

it('reads loose values', () => {
  expect(['', null, undefined, 'x', '0', 2.5].map((value) => numberOr(value, 7))).toEqual([7, 7, 7, 7, 0, 2.5])
  expect([false, null, ' 中炮 ', 'A undefined', 0].map(cleanText)).toEqual(['', '', '中炮', '', '0'])
  // 1 of 1000 is 0.001 and rises to 0.01; a total of 0 gives 0.
  expect([ratioOrMin(1, 1000), ratioOrMin(0, 1000), ratioOrMin(1, 0), ratioOrMin(1, 4)]).toEqual([0.01, 0, 0, 0.25])
})

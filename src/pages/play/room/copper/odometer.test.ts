/*
 * Checks digits, delays and total time: from 99 to 100 the new first digit starts last, at 90, and
 * its 115 make 205.
 */
import { expect, it } from 'vitest'
import { rollDigits, rollMs } from './odometer'

it('rolls a counter up, digit by digit', () => {
  const rolls = rollDigits(99, 100)
  expect(rolls.map(({ digits }) => digits.join(''))).toEqual([' 1', '90', '90'])
  expect(rolls.map(({ delay }) => delay)).toEqual([90, 45, 0])
  expect(rollMs(rolls)).toBe(205)
  expect(rollDigits(18, 22).map(({ digits }) => digits.join(''))).toEqual(['12', '89012'])
  expect(rollMs(rollDigits(7, 7))).toBe(0)
})

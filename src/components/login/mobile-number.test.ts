/*
 * Checks that typed or pasted text gives matching digits, grouping, validity and caret.
 */
import { expect, it } from 'vitest'
import { caretAfter, grouped, isMobile, mobileDigits } from './mobile-number'

it.each([
  ['138', '138', false],
  ['1380013', '138 0013', false],
  ['138 0013 8000', '138 0013 8000', true],
  ['+86 138-0013-8000', '138 0013 8000', true],
  ['138001380009', '138 0013 8000', true],
  ['12800138000', '128 0013 8000', false],
  ['手机', '', false],
])('reads %s as %s', (typed, shown, valid) => {
  const digits = mobileDigits(typed)
  // The caret belongs at the end: 7 digits give 7 + 1 = 8, the length of `138 0013`.
  expect([grouped(digits), isMobile(digits), caretAfter(digits.length)]).toEqual([shown, valid, shown.length])
})

/*
 * Checks that only listed names reach a text, each list through its own function, and that a path
 * gives an empty string.
 */
import { expect, it } from 'vitest'
import { agreement, rulesOf } from './agreements'

it('reads its own texts only', () => {
  expect(['rule', 'strength', 'integral', 'winscore'].map(rulesOf)).toEqual(Array(4).fill(expect.stringMatching(/^<p>.+<\/p>$/s)))
  expect(['../schema', 'privacy', ''].map(rulesOf)).toEqual(['', '', ''])
  expect([agreement('privacy') !== '', agreement('rule'), agreement('../texts/rule')]).toEqual([true, '', ''])
})

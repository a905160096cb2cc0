/*
 * Checks which inputs become -1 and that the formatter shows its placeholder for them.
 */
import { expect, it } from 'vitest'
import { formatStatNumber, parseStatNumber } from './stat-number'

it('tells a figure from a missing one', () => {
  // A lone space isn't the empty text, and Number(' ') is 0.
  expect([undefined, null, '', 'x', ' ', ' 1723.5 ', '-3', 0].map(parseStatNumber)).toEqual([-1, -1, -1, -1, 0, 1723.5, -3, 0])
  const strength = { decimals: 2, empty: '—' }
  expect([formatStatNumber(null), formatStatNumber(-2, strength), formatStatNumber(0, strength), formatStatNumber('1723.456', strength), formatStatNumber('12.50')])
    .toEqual(['-', '—', '0.00', '1723.46', '12.5'])
})

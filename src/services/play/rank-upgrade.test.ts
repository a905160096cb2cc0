/*
 * Pins the wording of a step between grades and of the places known.
 */
import { expect, it } from 'vitest'
import { upgradePlaces, upgradeStep } from './rank-upgrade'

// Both names in the second row shorten to 棋士, so the brackets with the short step are left out.
it.each([
  ['初级业一', '中级业二', '初级业一 → 中级业二（一升二）'],
  ['初级棋士', '中级棋士', '初级棋士 → 中级棋士'],
  ['', '业一', ''],
])('tells the step from %s to %s', (fromName, strengthName, line) => {
  expect(upgradeStep({ fromName, strengthName })).toBe(line)
})

it('leaves out the places that nobody knows', () => {
  const upgrade = { strengthName: '业一', fromName: '', strength: null, city: null, country: null }
  const places = { exceed: { message: '超过', num: '80%' }, province: { message: '全省', num: '12' } }
  expect(upgradePlaces({ ...upgrade, ...places })).toEqual(['超过80%棋友', '全省第12名'])
})

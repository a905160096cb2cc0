/*
 * Pins the wording of a step between grades and of the places, with a repeated place told once.
 */
import { expect, it } from 'vitest'
import { upgradePlaces, upgradeStep } from './rank-upgrade'

// 六级 and 五级 aren't prefixes that get cut, so neither name becomes shorter and brackets would only
// repeat the line.
it.each([
  ['初级业一', '中级业二', '初级业一 → 中级业二（一升二）'],
  ['初级棋士', '中级棋士', '初级棋士 → 中级棋士'],
  ['六级棋士', '五级棋士', '六级棋士 → 五级棋士'],
  ['', '业一', ''],
])('tells the step from %s to %s', (fromName, strengthName, line) => {
  expect(upgradeStep({ fromName, strengthName })).toBe(line)
})

it('leaves out the places that nobody knows, and tells none twice', () => {
  const upgrade = { strengthName: '业一', fromName: '', strength: null, country: null }
  const [exceed, place] = [{ message: '超过', num: '80%' }, { message: '北京市', num: '12' }]
  expect(upgradePlaces({ ...upgrade, exceed, city: null, province: place })).toEqual(['超过80%棋友', '北京市第12名'])
  expect(upgradePlaces({ ...upgrade, exceed: null, city: place, province: place })).toEqual(['北京市第12名'])
})

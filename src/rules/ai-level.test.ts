/*
 * Checks how a level row becomes a robot setting, how level indexes are kept in range and how the
 * stage is read from a reply.
 */
import { expect, it } from 'vitest'
import { aiGuankaLevel, clampLevelIndex, lessonAiLevelRow, resolveVipLevel, toRobotSetting } from './ai-level'

it('makes the robot setting of a level', () => {
  expect(toRobotSetting()).toEqual({ level: '16', caltime: '0', kaiju: '4|10,10|' })
  // The strict comparison also fails on a `Cjk` key that is present but undefined; a `Cjk` of 0
  // must stay.
  expect(toRobotSetting(lessonAiLevelRow)).toStrictEqual({ level: '17', caltime: '0', kaiju: '1|20,20' })
  expect(toRobotSetting({ ...lessonAiLevelRow, Cjk: 0 })).toHaveProperty('Cjk', 0)
})

// Only the length of the list counts: 7.9 becomes 7, then 4, the last index. An empty list gives
// 0, not -1.
it.each([[5, 7.9, 4], [5, '2', 2], [5, -1, 0], [5, 'abc', 0], [0, 3, 0]])('of %i levels, %j is index %i', (count, value, index) => {
  expect(clampLevelIndex(Array(count).fill(0), value)).toBe(index)
})

it('gives members-only levels to members', () => {
  const rows = [false, false, false, false, true, true, true].map((vip) => ({ vip }))
  expect(resolveVipLevel(rows, 5, false)).toEqual({ index: 3, denied: true })
  expect(resolveVipLevel(rows, 5, true)).toEqual({ index: 5, denied: false })
  expect(resolveVipLevel(rows, 2.5, false)).toEqual({ index: 2, denied: false })
  // With no open level the index falls back to 0 and stays denied; an empty list denies nothing.
  expect(resolveVipLevel(rows.slice(4), 1, false)).toEqual({ index: 0, denied: true })
  expect(resolveVipLevel([], 1, false)).toEqual({ index: 0, denied: false })
})

it('finds the stage in every form of the common data', () => {
  const replies = [{ member_info: { aiguanka: '7' } }, { memberInfo: { aiguanka: 3 } }, { aiguanka: 4 }, { aiguanka: 0 }, null]
  expect(replies.map((data) => aiGuankaLevel({ data }))).toEqual([7, 3, 4, 1, 1])
})

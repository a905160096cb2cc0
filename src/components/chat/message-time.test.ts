/*
 * Checks how message times are written and when a message is timed or joined to the one before,
 * against a fixed `now` so that the results don't depend on the day of the run.
 */
import { expect, it } from 'vitest'
import { chatListTime, goesOn, isTimed, messageTime } from './message-time'

/**
 * Months count from zero: this is 5 January 2027, and month 11 below is December.
 */
const now = new Date(2027, 0, 5, 10, 0)
const seconds = (...time: [number, number, number, number, number]) => new Date(...time).getTime() / 1000

it.each([
  [seconds(2027, 0, 5, 0, 0), '00:00', '00:00'],
  [seconds(2027, 0, 4, 23, 59), '1月4日 23:59', '昨天 23:59'],
  [seconds(2027, 0, 3, 23, 59), '1月3日 23:59', '1月3日'],
  [seconds(2026, 11, 31, 8, 5), '2026-12-31 08:05', '2026-12-31'],
  [0, '', ''],
])('writes %i as short as it can', (time, inChat, inList) => {
  expect([messageTime(time, now), chatListTime(time, now)]).toEqual([inChat, inList])
})

// Day 0 of January rolls back to 31 December, and yesterday is tested before the year is compared.
it('knows the day before New Year as yesterday', () => {
  expect(chatListTime(seconds(2026, 11, 31, 8, 5), new Date(2027, 0, 1, 9))).toBe('昨天 08:05')
})

// A gap of 120 seconds (125 − 5) is still no pause; 121 is.
it('puts the time above the first message and after a pause', () => {
  const at = (addtime: number) => ({ addtime })
  expect([isTimed(at(5), undefined), isTimed(at(125), at(5)), isTimed(at(126), at(5))]).toEqual([true, false, true])
})

// 59 seconds still join, 60 don't, and another `uid` never does.
it('joins what one person says within a minute', () => {
  const said = (uid: string, addtime: number) => ({ uid, addtime })
  expect([said('1', 64), said('1', 65), said('2', 6)].map((message) => goesOn(message, said('1', 5)))).toEqual([true, false, false])
  expect(goesOn(said('1', 5), undefined)).toBe(false)
})

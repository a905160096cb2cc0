/*
 * Pins the formatters to fixed times and passes `now` where the answer depends on it. Dates built
 * from local parts keep the expected texts independent of the machine's time zone. The service's
 * minutes are compared with a UTC time instead, eight hours behind them.
 */
import { expect, it } from 'vitest'
import { formatDateTime, formatDay, formatRelativeTime, formatServiceTime } from './dates'

it('writes times in seconds, milliseconds and words', () => {
  const time = new Date(2026, 4, 3, 7, 8, 9).getTime()
  expect([time, time / 1000, String(time / 1000)].map((value) => formatDateTime(value))).toEqual(Array(3).fill('2026-05-03 07:08'))
  expect(formatDateTime(time, 'MM/DD HH:mm:ss')).toBe('05/03 07:08:09')
  expect(['昨天', '', '2024-01-02'].map((value) => formatDateTime(value))).toEqual(['昨天', '', '2024-01-02'])
})

it("shows the service's minutes by the clock of this device", () => {
  expect(formatServiceTime('2027-01-02 04:16')).toBe(formatDateTime(Date.UTC(2027, 0, 1, 20, 16)))
  expect(['', '今天', '2027-01-02'].map((text) => formatServiceTime(text))).toEqual(['', '今天', '2027-01-02'])
})

it('names the days that one counts from today', () => {
  const now = new Date(2027, 0, 1, 9).getTime()
  // Counted back from 09:00 on 1 January: 9 hours is today's midnight, 10 is 23:00 yesterday, 33
  // is yesterday's midnight and 34 falls on 30 December.
  const days = [0, -9, -10, -33, -34].map((hours) => formatDay(now + hours * 3_600_000, now))
  expect(days).toEqual(['今天', '今天', '昨天', '昨天', '2026-12-30'])
})

it.each([
  [0, '刚刚'],
  [-5000, '刚刚'],
  [61 * 60_000, '1小时前'],
  [30 * 3_600_000, '昨天'],
  [20 * 86_400_000, '04-13'],
  [200 * 86_400_000, '2025-10-15'],
])('says how long ago: %i ms', (age, text) => {
  const now = new Date(2026, 4, 3, 12).getTime()
  expect(formatRelativeTime(now - age, now)).toBe(text)
})

/*
 * Checks the wording of durations from unusable input to hours; 7190 seconds round to 120 minutes.
 */
import { expect, it } from 'vitest'
import { durationText } from './time-rule'

it('says times as people do', () => {
  const times = [0, -5, 'abc', 45, 90, 600, 3600, 3630, 5400, 7190]
  expect(times.map(durationText)).toEqual([
    '0秒', '0秒', '0秒', '45秒', '1分30秒', '10分钟', '1小时', '1小时1分钟', '1小时30分钟', '2小时',
  ])
})

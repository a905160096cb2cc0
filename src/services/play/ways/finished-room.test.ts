/*
 * Runs the mark of a finished room on fake timers: it counts once, for its own room, within ten
 * minutes.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { writeItem } from '@/kit/storage'
import { markRoomFinished, takeRoomFinished } from './finished-room'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('keeps the user out of a room that has just ended, once', () => {
  markRoomFinished(1234)
  vi.advanceTimersByTime(9 * 60_000)
  // The mark was written with a number and is found by its text; taking it removes it.
  expect(['', '99', '1234', '1234'].map(takeRoomFinished)).toEqual([false, false, true, false])
  markRoomFinished('1234')
  vi.advanceTimersByTime(11 * 60_000)
  expect(takeRoomFinished('1234')).toBe(false)
  writeItem('__room_finished', '{')
  expect(takeRoomFinished('1234')).toBe(false)
})

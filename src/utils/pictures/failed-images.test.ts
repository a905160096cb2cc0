/*
 * Runs the memory of failed picture addresses on a fake clock, which the clean-up after a test
 * undoes along with the shared map.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { avatarOrFallback, clearFailedImages, failedImages, liveImageUrl, liveImageUrls, rememberFailedImage } from './failed-images'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  clearFailedImages()
})

it('asks for a lost picture again after three minutes', () => {
  rememberFailedImage(' /a.png ')
  rememberFailedImage('data:,')
  expect([liveImageUrl('/a.png'), avatarOrFallback('/a.png', 'none'), liveImageUrls(['/a.png', null, ' /b.png'])]).toEqual(['', 'none', ['/b.png']])
  vi.advanceTimersByTime(180_000)
  expect(liveImageUrl('/a.png')).toBe('/a.png')
})

// At 180 001 ms "first" is too old, so "one more" takes its place. "too many" then finds nothing
// expired, and the oldest entry, "0", goes.
it('remembers 500, and forgets those first that count no more', () => {
  rememberFailedImage('first')
  vi.advanceTimersByTime(100_000)
  for (let n = 0; n < 498; n++) rememberFailedImage(`${n}`)
  vi.advanceTimersByTime(80_001)
  rememberFailedImage('last')
  rememberFailedImage('one more')
  expect([failedImages.size, failedImages.has('first'), failedImages.has('0')]).toEqual([500, false, true])
  rememberFailedImage('too many')
  expect([failedImages.size, failedImages.has('0'), failedImages.has('1')]).toEqual([500, false, true])
})

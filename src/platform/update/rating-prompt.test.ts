/*
 * Drives RatingPrompt with a hand-moved clock and mocked dialogs, so that delays and the week of
 * rest pass at once. The streak and the last answer live in storage, which is emptied before each
 * test, while the clock runs on from one test to the next.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { itemKeys, removeItem } from '@/kit/storage'
import { RatingPrompt } from './rating-prompt'

const week = 7 * 86_400_000
const clock = new ManualClock()
const ask = vi.fn()
const openReview = vi.fn(async () => true)
const track = vi.fn()
let rest: Promise<void>
let version = ''
let prompt: RatingPrompt

// The prompt is built anew too, because its flag for an open dialog lives in the instance. The
// default answer is “later”.
beforeEach(() => {
  for (const key of itemKeys()) removeItem(key)
  vi.clearAllMocks()
  version = '1.0'
  ask.mockResolvedValue(false)
  rest = Promise.resolve()
  prompt = new RatingPrompt({ clock, ask, openReview, track, userAtRest: () => rest, canRate: () => true, getVersion: async () => version, toast: () => {} })
})

/**
 * Notes the games without a pause between them, then lets the 2000 ms delay of a prompt run out.
 */
async function play(...games: boolean[]) {
  for (const won of games) prompt.noteWin(won)
  await clock.advance(2000)
}

it('asks 2 s after the third win in a row', async () => {
  await play(true, false, true, true)
  // The loss cleared the count, so the stored streak is only 2 here.
  expect(ask).not.toHaveBeenCalled()
  prompt.noteWin(true)
  await clock.advance(1999)
  expect(ask).not.toHaveBeenCalled()
  await clock.advance(1)
  expect(ask).toHaveBeenCalledTimes(1)
})

it('waits for a moment of rest, and says only then that it has asked', async () => {
  let begin = () => {}
  rest = new Promise((resolve) => void (begin = resolve))
  await play(true, true, true)
  expect([ask.mock.calls.length, track.mock.calls.length]).toEqual([0, 0])
  begin()
  await clock.advance(0)
  expect(ask).toHaveBeenCalledTimes(1)
})

it('respects “later” for this version and for a week', async () => {
  await play(true, true, true)
  await play(true, true, true)
  // A new version alone isn't enough: the week still holds the third round back.
  version = '1.1'
  await play(true, true, true)
  expect(ask).toHaveBeenCalledTimes(1)
  await clock.advance(week)
  await play(true, true, true)
  expect(ask).toHaveBeenCalledTimes(2)
})

it('never asks again who went to rate, and asks once at a time', async () => {
  ask.mockResolvedValue(true)
  // This timer and that of the third win come due at the same moment, yet just one dialog may
  // result.
  prompt.schedule('endgame_pass')
  await play(true, true, true)
  version = '2.0'
  await clock.advance(week)
  await play(true, true, true)
  expect([ask.mock.calls.length, openReview.mock.calls.length]).toEqual([1, 1])
})

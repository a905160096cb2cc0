/*
 * Checks order and timing of the tip queue together, by logging each call with the time of a
 * hand-moved clock.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { createGameTipQueue } from './game-tip-queue'

it('shows one tip a second with its voice, and of many the last three', async () => {
  const clock = new ManualClock(0)
  const log: string[] = []
  const note = (what: string) => (kind = '') => void log.push(`${clock.now()} ${what}${kind && ` ${kind}`}`)
  const queue = createGameTipQueue({ show: note('show'), hide: note('hide'), sound: note('say') }, clock)
  for (const kind of ['gameEat', 'gameError', 'gameChecked', 'gameEat', 'gameWin'] as const) queue.push(kind)
  await clock.advance(2100)
  expect(log).toEqual([
    '0 show gameEat', '200 say gameEat', '1000 hide',
    '1000 show gameChecked', '1200 say gameChecked', '2000 hide',
    '2000 show gameEat',
  ])
  // The voice is due at 2200, so clearing at 2100 must hide the tip, silence it and drop gameWin.
  queue.clear()
  await clock.advance(5000)
  expect(log.slice(7)).toEqual(['2100 hide'])
  queue.push('gameWin')
  expect(log.at(-1)).toBe('7100 show gameWin')
})

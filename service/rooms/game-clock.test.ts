/*
 * Checks the clock functions with fixed numbers: first when a move runs out of time, then what
 * both players see and what a finished move leaves on the clock.
 */
import { expect, it } from 'vitest'
import type { RoomTimeRule } from '@/core/protocol/room'
import { flagTime, playerTimes, pressClock, type GameClock, type Turn } from './game-clock'

const rule = { gametime: 60, steptime: 20, readtime: 0, addsecond: 0, firststep: [1, 10], name: '', description: '' } satisfies RoomTimeRule
/**
 * Takes red's game time in seconds; black keeps 60.
 */
const clockWith = (left: number): GameClock => ({ left: [left * 1000, 60_000], since: 0 })
const red = (made: number): Turn => ({ mover: 0, made: [made, made] })

it.each<[what: string, facts: Partial<RoomTimeRule>, left: number, made: number, up: number]>([
  ['the first moves have a time of their own', {}, 60, 0, 10],
  ['the others that of a move', {}, 60, 1, 20],
  ['game time ends before it', {}, 7, 1, 7],
  ['reading time follows: a move that has begun keeps its time', { readtime: 5 }, 7, 1, 20],
  ['the next one has the reading time', { readtime: 5 }, 0, 9, 5],
])('%s', (_what, facts, left, made, up) => {
  // The clock starts at 0, so the flag time equals the time allowed.
  expect(flagTime({ ...rule, ...facts }, clockWith(left), red(made))).toBe(up * 1000)
})

it('runs for the side to move alone, and adds what a move brings', () => {
  const adding = { ...rule, addsecond: 5 }
  expect(playerTimes(adding, clockWith(60), red(1), 4500)).toMatchObject([
    { gametime: 55.5, steptime: 15.5, steptimeTotal: 20 }, { gametime: 60, steptime: 20, steptimeTotal: 20 },
  ])
  // 60 000 less 4500 spent, plus 5000 added, makes 60 500.
  const after = pressClock(adding, clockWith(60), 0, 4500)
  expect(after).toEqual({ left: [60_500, 60_000], since: 4500 })
  // Stopped at 5000, the move that began at 4500 has taken 500 ms, however late it is asked.
  expect(playerTimes(adding, { ...after, stopped: 5000 }, { mover: 1, made: [2, 1] }, 90_000)[1].gametime).toBe(59.5)
})

/*
 * Gives the clock functions fixed moments instead of a running timer and checks the seconds, texts
 * and colours that come out. A snapshot pairs rows with the moment they were true, and the
 * countdown is worked out from the distance to it.
 */
import { expect, it } from 'vitest'
import { clockColor, clockRowAt, formatClock, normalizeClockRow, toldClocks, untilClockChanges } from './room-clock'

it('reads what the server sends', () => {
  expect(normalizeClockRow({ gametime: '600', steptime: '60' })).toEqual({ gametime: 600, steptime: 60, steptimeTotal: 60 })
  expect(normalizeClockRow({ gametime: 'x', steptime: 30, steptimeTotal: 90 })).toEqual({ gametime: 0, steptime: 30, steptimeTotal: 90 })
  expect(normalizeClockRow(null)).toEqual({ gametime: 0, steptime: 0, steptimeTotal: 0 })
})

it('runs for the mover alone, in whole seconds, down to nothing', () => {
  const row = { gametime: 300, steptime: 60, steptimeTotal: 60 }
  const snapshot = { at: 1000, rows: [row, row] }
  const timesAt = (mover: number | null, seat: number, ms: number) => {
    const { gametime, steptime } = clockRowAt(snapshot, mover, seat, snapshot.at + ms) ?? {}
    return [gametime, steptime]
  }
  // After 2500 ms 297.5 and 57.5 seconds are left, and a second that has begun counts whole.
  expect(timesAt(0, 0, 2500)).toEqual([298, 58])
  expect(timesAt(0, 0, 70_000)).toEqual([230, 0])
  // The other seat, no mover, and a moment before the snapshot: elapsed stays 0 for all three.
  for (const still of [timesAt(0, 1, 2500), timesAt(null, 0, 2500), timesAt(0, 0, -5000)]) expect(still).toEqual([300, 60])
  expect(clockRowAt(null, 0, 0, 0)).toBeNull()
})

it('counts from the newest news, and rounds what is left then', () => {
  const [red, black] = [{ gametime: 299.4, steptime: 59.9, at: 5000 }, { gametime: 300, steptime: 60, at: 1000 }]
  const told = toldClocks([red, black], 9000)
  expect([told.at, toldClocks([{}, {}], 9000).at]).toEqual([5000, 9000])
  expect(clockRowAt(told, 0, 0, 5900)).toMatchObject({ gametime: 299, steptime: 59 })
  // At 5000 the game time has 299400 ms left, so it changes after 400, before the move's 900. At
  // 4000 the snapshot is still 1000 ms ahead, which is added to a full second.
  expect([untilClockChanges(told, 0, 5000), untilClockChanges(told, 0, 5400), untilClockChanges(told, 1, 4000)]).toEqual([400, 500, 2000])
})

it('shows minutes and seconds, and a colour for what is left', () => {
  expect([59.9, 600, 6000, -1, null, undefined].map(formatClock)).toEqual(['00:59', '10:00', '100:00', '—', '00:00', '—'])
  const [red, orange, green] = ['#ff4444', '#E6803C', '#47C843']
  const shares: [number, number][] = [[9.9, 30], [20, 30], [10, 30], [12, 60], [15, 0]]
  // 20 of 30 lies just above 0.66 and 10 of 30 just above 0.33; a total of 0 divides by 1.
  expect(shares.map(([left, total]) => clockColor(left, total))).toEqual([red, green, orange, red, green])
})

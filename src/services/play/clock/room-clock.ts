import { record } from '@/core/json'

/** Seconds. */
export interface ClockRow {
  gametime: number
  steptime: number
  steptimeTotal: number
}

/** The last ones for a move are shown and told one by one. */
export const lastSeconds = 10

/** The service's clocks as they stood at `at`, in milliseconds of its own time: red's, then black's. */
export interface ClockSnapshot {
  at: number
  rows: ClockRow[]
}

function finiteOrZero(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/** A clock as the server sends it, in numbers or texts. */
export function normalizeClockRow(entry: unknown): ClockRow {
  const { gametime, steptime, steptimeTotal } = record(entry)
  return {
    gametime: finiteOrZero(gametime),
    steptime: finiteOrZero(steptime),
    steptimeTotal: finiteOrZero(steptimeTotal) || finiteOrZero(steptime),
  }
}

/**
 * The clock of a seat (0 red, 1 black) at a moment of the service's time, in seconds that have begun. Only the mover's
 * runs; without a mover nobody's does.
 */
export function clockRowAt(
  snapshot: ClockSnapshot | null | undefined, mover: number | null | undefined, seat: number, now: number,
): ClockRow | null {
  const row = snapshot?.rows[seat]
  if (!snapshot || !row) return null
  const elapsed = seat === mover ? Math.max(0, now - snapshot.at) : 0
  const left = (seconds: number) => Math.ceil(millisecondsLeft(seconds, elapsed) / 1000)
  return { gametime: left(row.gametime), steptime: left(row.steptime), steptimeTotal: row.steptimeTotal }
}

function millisecondsLeft(seconds: number, elapsed: number): number {
  return Math.max(0, Math.round(seconds * 1000 - elapsed))
}

/** How many milliseconds the clock of the mover shows what it shows now. */
export function untilClockChanges({ at, rows }: ClockSnapshot, mover: number, now: number): number {
  const { gametime = 0, steptime = 0 } = rows[mover] ?? {}
  const elapsed = Math.max(0, now - at)
  const ends = [gametime, steptime].map((seconds) => millisecondsLeft(seconds, elapsed) % 1000 || 1000)
  return Math.min(...ends) + Math.max(0, at - now)
}

/** The clocks as the service told them. One that has stood still since an earlier news begins with the newest one. */
export function toldClocks(times: readonly unknown[], now: number): ClockSnapshot {
  const latest = Math.max(0, ...times.map((time) => finiteOrZero(record(time).at)))
  return { at: latest || now, rows: times.map(normalizeClockRow) }
}

/** `flagged` is the seat whose time has run out: that of the move, or that of the game, which was shorter then. */
export function stoppedClocks(times: readonly unknown[], flagged: number | null, now: number): ClockSnapshot {
  const rows = times.map(normalizeClockRow)
  const flag = (row: ClockRow) => ({ ...row, gametime: row.gametime > row.steptime ? row.gametime : 0, steptime: 0 })
  return { at: now, rows: rows.map((row, seat) => (seat === flagged ? flag(row) : row)) }
}

export function formatClock(seconds: number | null | undefined): string {
  const total = Number(seconds)
  if (!Number.isFinite(total) || total < 0) return '—'
  return [Math.floor(total / 60), Math.floor(total % 60)].map((part) => String(part).padStart(2, '0')).join(':')
}

export function clockColor(steptime: number, steptimeTotal: number): string {
  const share = steptime / (steptimeTotal > 0 ? steptimeTotal : 1)
  if (steptime < 10 || share < 0.33) return '#ff4444'
  return share < 0.66 ? '#E6803C' : '#47C843'
}

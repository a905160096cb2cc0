import { record } from '@/core/json'

/** Seconds. */
export interface ClockRow {
  gametime: number
  steptime: number
  steptimeTotal: number
}

/** The server's clocks as they stood at `at`, in local milliseconds: red's, then black's. */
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

/** The clock of a seat (0 red, 1 black) now. Only the mover's runs; without a mover nobody's does. */
export function clockRowAt(
  snapshot: ClockSnapshot | null | undefined, mover: number | null | undefined, seat: number, now: number,
): ClockRow | null {
  const row = snapshot?.rows[seat]
  if (!snapshot || !row) return null
  const elapsed = seat === mover ? Math.max(0, Math.floor((now - snapshot.at) / 1000)) : 0
  return {
    gametime: Math.max(0, row.gametime - elapsed),
    steptime: Math.max(0, row.steptime - elapsed),
    steptimeTotal: row.steptimeTotal,
  }
}

/**
 * The service knows the clocks best, but its news takes a while: the clock of `running`, which goes on since the last
 * news, isn't set for the sake of a second.
 */
export function newerClocks(held: ClockSnapshot | null, times: readonly unknown[], running: number | null, now: number): ClockSnapshot {
  const fresh = { at: now, rows: times.map(normalizeClockRow) }
  const [was, is] = [held?.rows[running ?? -1], fresh.rows[running ?? -1]]
  if (!held || !was || !is) return fresh
  const difference = was.steptime - (now - held.at) / 1000 - is.steptime
  return Math.abs(difference) > 1 ? fresh : held
}

/** `flagged` is the seat whose time has run out: nothing is left of it. */
export function stoppedClocks(times: readonly unknown[], flagged: number | null, now: number): ClockSnapshot {
  const rows = times.map(normalizeClockRow)
  return { at: now, rows: rows.map((row, seat) => (seat === flagged ? { ...row, gametime: 0, steptime: 0 } : row)) }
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

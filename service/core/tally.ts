import type { Clock } from '@/core/clock'

/** Counts who has done what how often lately: within a period, after which all begin anew. */
export class Tally {
  private readonly clock: Clock
  private readonly period: number
  private readonly counts = new Map<string, number>()
  private end = 0

  constructor(clock: Clock, period: number) {
    this.clock = clock
    this.period = period
  }

  of(deed: string): number {
    if (this.clock.now() >= this.end) {
      this.counts.clear()
      this.end = this.clock.now() + this.period
    }
    return this.counts.get(deed) ?? 0
  }

  add(deed: string, amount = 1): void {
    this.counts.set(deed, this.of(deed) + amount)
  }

  forget(deed: string): void {
    this.counts.delete(deed)
  }

  /** Counts one more; false when it has been `most` times. */
  take(deed: string, most: number): boolean {
    if (this.of(deed) >= most) return false
    this.add(deed)
    return true
  }
}

/*
 * Keeps values by name and drops them all together once the period is over; every access goes
 * through the same check first, so no timer is needed.
 */
import type { Clock } from '@/core/clock'

/** What is known of a period, after which all begins anew. */
export class Lately<Value> {
  private readonly clock: Clock
  private readonly period: number
  private readonly values = new Map<string, Value>()
  private end = 0

  constructor(clock: Clock, period: number) {
    this.clock = clock
    this.period = period
  }

  get(name: string): Value | undefined {
    return this.current().get(name)
  }

  set(name: string, value: Value): void {
    this.current().set(name, value)
  }

  forget(name: string): void {
    this.current().delete(name)
  }

  private current(): Map<string, Value> {
    if (this.clock.now() >= this.end) {
      this.values.clear()
      // Counted from this access, not from the old end: a period of 1000 that ended at 1000 and is
      // next touched at 1700 lasts until 2700.
      this.end = this.clock.now() + this.period
    }
    return this.values
  }
}

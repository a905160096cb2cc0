import type { Clock } from '@/core/clock'
import { refuse } from './refusal'

/** Everybody may do a thing a few times at once, and then again and again at its pace. */
export class Pace {
  private readonly clock: Clock
  private readonly every: number
  private readonly atOnce: number
  /** When each would be through at that pace. */
  private readonly busyUntil = new Map<number, number>()

  constructor(clock: Clock, { every, atOnce }: { every: number; atOnce: number }) {
    this.clock = clock
    this.every = every
    this.atOnce = atOnce
  }

  /** Refuses who is too quick. */
  keep(uid: number): void {
    const now = this.clock.now()
    const busyUntil = Math.max(now, this.busyUntil.get(uid) ?? 0) + this.every
    if (busyUntil - now > this.atOnce * this.every) throw refuse('操作过于频繁，请稍后再试')
    this.busyUntil.set(uid, busyUntil)
  }
}

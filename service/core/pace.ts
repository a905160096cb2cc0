import type { Clock } from '@/core/clock'
import { refuse } from './refusal'

/** Who is through with what he did is forgotten when there are more. */
const mostKnown = 10_000

/** Everybody may do a thing a few times at once, and then again and again at its pace. */
export class Pace {
  private readonly clock: Clock
  private readonly every: number
  private readonly atOnce: number
  /** When each would be through at that pace. */
  private readonly busyUntil = new Map<string | number, number>()

  constructor(clock: Clock, { every, atOnce }: { every: number; atOnce: number }) {
    this.clock = clock
    this.every = every
    this.atOnce = atOnce
  }

  /** Refuses who is too quick. */
  keep(uid: number): void {
    if (!this.take(uid)) throw refuse('操作过于频繁，请稍后再试')
  }

  /** False for who is too quick. */
  take(who: string | number): boolean {
    const now = this.clock.now()
    const busyUntil = Math.max(now, this.busyUntil.get(who) ?? 0) + this.every
    if (busyUntil - now > this.atOnce * this.every) return false
    if (this.busyUntil.size >= mostKnown) for (const [other, until] of this.busyUntil) if (until <= now) this.busyUntil.delete(other)
    this.busyUntil.set(who, busyUntil)
    return true
  }

  /** As if he had done it once less. */
  giveBack(who: string | number): void {
    const busyUntil = this.busyUntil.get(who)
    if (busyUntil !== undefined) this.busyUntil.set(who, busyUntil - this.every)
  }
}

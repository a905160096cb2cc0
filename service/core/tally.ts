import { Lately } from './lately'

/** Counts who has done what how often lately. */
export class Tally extends Lately<number> {
  of(deed: string): number {
    return this.get(deed) ?? 0
  }

  add(deed: string, amount = 1): void {
    this.set(deed, this.of(deed) + amount)
  }

  /** Counts one more; false when it has been `most` times. */
  take(deed: string, most: number): boolean {
    if (this.of(deed) >= most) return false
    this.add(deed)
    return true
  }
}

import type { Clock } from '@/core/clock'
import { withLimit } from '@/core/late'

/** Lets a dial wait for a fetch of the lines that has already begun. */
export class ConfigHint {
  private readonly clock: Clock
  private settled: Promise<unknown> = Promise.resolve()

  constructor(clock: Clock) {
    this.clock = clock
  }

  /** Waits are for this work from now on, however it ends. */
  follow(work: Promise<unknown>): void {
    this.settled = work.catch(() => {})
  }

  async wait(ms: number): Promise<void> {
    await withLimit(this.settled, ms, this.clock, () => new Error('no line configuration yet')).catch(() => {})
  }
}

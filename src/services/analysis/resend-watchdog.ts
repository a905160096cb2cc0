import type { Clock } from '@/core/clock'

interface ResendWatchdogOptions {
  clock: Clock
  resend(): void
  giveUp(): void
}

/** Watches over one answer: asks again each time it is overdue, and gives up in the end. */
export class ResendWatchdog {
  private readonly options: ResendWatchdogOptions
  private stopTimer = () => {}

  constructor(options: ResendWatchdogOptions) {
    this.options = options
  }

  start(intervalMs: number, resends: number): void {
    const { clock, resend, giveUp } = this.options
    this.clear()
    this.stopTimer = clock.after(intervalMs, () => {
      if (resends <= 0) return giveUp()
      this.start(intervalMs, resends - 1)
      resend()
    })
  }

  clear(): void {
    this.stopTimer()
  }
}

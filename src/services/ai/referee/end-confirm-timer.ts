import type { Clock } from '@/core/clock'

export interface LocalEnd {
  result: 1 | 2 | 3
  reason: string
  /** Mate or stalemate: no verdict lets such a game go on. */
  noMove: boolean
}

const confirmMs = 1500

/** Holds an end that the app has found until the service has had its say. */
export class EndConfirmTimer {
  private readonly clock: Clock
  private stopTimer = () => {}
  pending: LocalEnd | null = null

  constructor(clock: Clock) {
    this.clock = clock
  }

  arm(callback: () => void): void {
    this.stopTimer()
    this.stopTimer = this.clock.after(confirmMs, callback)
  }

  clear(): void {
    this.stopTimer()
    this.pending = null
  }

  cancelUnlessNoMove(): void {
    if (!this.pending?.noMove) this.clear()
  }
}

import type { Clock } from '@/core/clock'

const mostSamples = 8

interface Sample {
  roundTrip: number
  ahead: number
}

/**
 * What the service's clock shows now. It tells its time when it is asked, and the answer has been on its way for half of
 * the round trip; the quickest one of late is the most exact.
 */
export class ServiceTime {
  private readonly clock: Clock
  private samples: Sample[] = []

  constructor(clock: Clock) {
    this.clock = clock
  }

  now(): number {
    const [best] = [...this.samples].sort((a, b) => a.roundTrip - b.roundTrip)
    return this.clock.now() + (best?.ahead ?? 0)
  }

  /** `told` is the answer to what was asked at `askedAt`. */
  learn(askedAt: number, told: unknown): void {
    if (typeof told !== 'number') return
    const now = this.clock.now()
    const newest = { roundTrip: now - askedAt, ahead: told - (askedAt + now) / 2 }
    this.samples = [newest, ...this.samples.filter((sample) => mayAgree(sample, newest))].slice(0, mostSamples)
  }
}

/** Each may be wrong by half of its round trip. Beyond that one of the clocks has been set, or another service answers. */
function mayAgree(one: Sample, other: Sample): boolean {
  return Math.abs(one.ahead - other.ahead) <= (one.roundTrip + other.roundTrip) / 2 + 1
}

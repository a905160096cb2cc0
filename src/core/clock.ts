// The pure folders are compiled without a platform's library; both exist wherever this code runs.
declare function setTimeout(fn: () => void, ms: number): unknown
declare function clearTimeout(timer: unknown): void

export interface Clock {
  /** Milliseconds since 1970. */
  now(): number
  /** Runs `fn` once after `ms` milliseconds; the answer cancels it. */
  after(ms: number, fn: () => void): () => void
}

export const systemClock: Clock = {
  now: () => Date.now(),
  after(ms, fn) {
    const timer = setTimeout(fn, ms)
    return () => clearTimeout(timer)
  },
}

/** A clock that stands still until it is told to go on. */
export class ManualClock implements Clock {
  /** By how much the calendar differs: somebody may set it. */
  jump = 0
  private time: number
  private readonly due = new Set<{ at: number; fn: () => void }>()

  constructor(start = 1_800_000_000_000) {
    this.time = start
  }

  now(): number {
    return this.time
  }

  date(): number {
    return this.time + this.jump
  }

  after(ms: number, fn: () => void): () => void {
    const entry = { at: this.time + Math.max(0, ms), fn }
    this.due.add(entry)
    return () => this.due.delete(entry)
  }

  /** Goes forward and runs what falls due, in order of time; promises settle in between. */
  async advance(ms: number): Promise<void> {
    const end = this.time + ms
    await settle()
    for (;;) {
      const next = [...this.due].filter((entry) => entry.at <= end).sort((a, b) => a.at - b.at)[0]
      if (!next) break
      this.due.delete(next)
      this.time = Math.max(this.time, next.at)
      next.fn()
      await settle()
    }
    this.time = end
  }

  get pending(): number {
    return this.due.size
  }
}

async function settle(): Promise<void> {
  for (let turn = 0; turn < 20; turn++) await Promise.resolve()
}

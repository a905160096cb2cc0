import { systemClock, type Clock } from '@/core/clock'

/** A clock that can be moved on. It never jumps, whatever becomes of the system's: games and alarms go by it. */
export interface MovableClock extends Clock {
  /** What the system's clock says, in milliseconds since 1970: days and dates go by that. */
  date(): number
  advance(ms: number): Promise<void>
}

interface Entry {
  at: number
  fn: () => void
  stop: () => void
}

/** Node runs a timer beyond this at once. */
const longestTimer = 2 ** 31 - 1

/** Moved forward, it runs what falls due on the way in order. */
export class ServiceClock implements MovableClock {
  private readonly start = systemClock.now() - performance.now()
  private ahead = 0
  private readonly due = new Set<Entry>()
  private isStopped = false

  now(): number {
    return Math.floor(this.start + performance.now()) + this.ahead
  }

  date(): number {
    return systemClock.now() + this.ahead
  }

  after(ms: number, fn: () => void): () => void {
    if (this.isStopped) return () => undefined
    const entry = { at: this.now() + Math.max(0, ms), fn, stop: () => {} }
    this.due.add(entry)
    this.arm(entry)
    return () => this.forget(entry)
  }

  async advance(ms: number): Promise<void> {
    const end = this.now() + ms
    for (;;) {
      const next = [...this.due].filter((entry) => entry.at <= end).sort((a, b) => a.at - b.at)[0]
      if (!next) break
      this.ahead += Math.max(0, next.at - this.now())
      this.run(next)
      await new Promise((resolve) => setImmediate(resolve))
    }
    this.ahead += Math.max(0, end - this.now())
    for (const entry of this.due) this.arm(entry)
  }

  /** For good: what was still being answered may not wait for anything either. */
  stop(): void {
    this.isStopped = true
    for (const entry of [...this.due]) this.forget(entry)
  }

  private arm(entry: Entry): void {
    entry.stop()
    const wait = entry.at - this.now()
    entry.stop = systemClock.after(Math.min(wait, longestTimer), () => (wait > longestTimer ? this.arm(entry) : this.run(entry)))
  }

  private run(entry: Entry): void {
    this.forget(entry)
    entry.fn()
  }

  private forget(entry: Entry): void {
    entry.stop()
    this.due.delete(entry)
  }
}

/** The date in Unix seconds. */
export function seconds(clock: Pick<MovableClock, 'date'>): number {
  return Math.floor(clock.date() / 1000)
}

const day = 86_400
const offset = 8 * 3600

/** When the day began in which that moment lies: days begin at midnight in China, wherever the service runs. */
export function dayStart(at: number): number {
  return Math.floor((at + offset) / day) * day - offset
}

/** "YYYY-MM-DD HH:mm" in China. */
export function minuteText(at: number): string {
  return new Date((at + offset) * 1000).toISOString().slice(0, 16).replace('T', ' ')
}

/** "YYYYMMDD" in China. */
export function dayText(at: number): string {
  return minuteText(at).slice(0, 10).replaceAll('-', '')
}

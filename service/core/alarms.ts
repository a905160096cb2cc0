import type { MovableClock } from './clock'
import type { Connections } from './connections'
import { atomically } from './core'
import { Refusal } from './refusal'
import type { Store } from './store'

interface Core {
  clock: MovableClock
  connections: Connections
  store: Pick<Store, 'transaction'>
}

interface Alarm {
  at: number
  ring(): void
  /** When it looks whether it has to ring. */
  wakes: number
  cancel(): void
}

const ringsAgain = 1000
const longestSleep = 86_400_000

/** Alarms by name: each rings once, or until that succeeds, and what it does is kept as a whole or not at all. */
export class Alarms {
  private readonly core: Core
  private readonly alarms = new Map<string, Alarm>()
  private readonly failing = new Set<string>()

  constructor(core: Core) {
    this.core = core
  }

  /** Moves the alarm to that time; null takes it back. */
  set(name: string, at: number | null, ring: () => void): void {
    const known = this.alarms.get(name)
    if (known && at !== null && at >= known.wakes) {
      // Each move puts off its clock's alarm: a new timer each time would cost more than to wake for nothing.
      known.at = at
      known.ring = ring
      return
    }
    known?.cancel()
    if (at === null) this.alarms.delete(name)
    else this.alarms.set(name, this.wait(name, at, ring))
  }

  /** Rings once this has been so for that long. */
  when(name: string, isSo: boolean, ms: number, ring: () => void): void {
    if (!isSo || !this.alarms.has(name)) this.set(name, isSo ? this.core.clock.now() + ms : null, ring)
  }

  /** By the calendar, in Unix seconds. */
  onDate(name: string, date: number | null, ring: () => void): void {
    const { clock } = this.core
    if (date === null) return this.set(name, null, ring)
    const left = (): number => Math.max(0, 1000 * date - clock.date())
    // Somebody may set it meanwhile.
    this.set(name, clock.now() + Math.min(left(), longestSleep), () => (left() > 0 ? this.onDate(name, date, ring) : ring()))
  }

  private wait(name: string, wakes: number, ring: () => void): Alarm {
    const { clock } = this.core
    const alarm: Alarm = { at: wakes, ring, wakes, cancel: clock.after(wakes - clock.now(), () => this.wake(name, alarm)) }
    return alarm
  }

  private wake(name: string, { at, ring }: Alarm): void {
    this.alarms.delete(name)
    // Timers may run a moment early, too.
    if (this.core.clock.now() < at) return this.set(name, at, ring)
    try {
      atomically(this.core, () => {
        ring()
      })
      this.failing.delete(name)
    } catch (error) {
      // A refusal: things have changed since the alarm was set.
      if (!(error instanceof Refusal)) this.ringAgain(name, ring, error)
    }
    this.core.connections.outbox.flush()
  }

  /** The disk may be full for a while. */
  private ringAgain(name: string, ring: () => void, error: unknown): void {
    if (!this.failing.has(name)) console.error(`[alarm ${name}]`, error)
    this.failing.add(name)
    this.set(name, this.core.clock.now() + ringsAgain, ring)
  }
}

import { atomically, type Core } from './core'
import { Refusal } from './refusal'

interface Alarm {
  at: number
  cancel(): void
}

/** Alarms by name: each rings once, and what it does is kept as a whole or not at all. */
export class Alarms {
  private readonly core: Core
  private readonly alarms = new Map<string, Alarm>()

  constructor(core: Core) {
    this.core = core
  }

  /** Moves the alarm to that time; null takes it back. */
  set(name: string, at: number | null, ring: () => void): void {
    const known = this.alarms.get(name)
    if (known?.at === at) return
    known?.cancel()
    if (at === null) this.alarms.delete(name)
    else this.alarms.set(name, { at, cancel: this.wait(name, at, ring) })
  }

  /** Rings once this has been so for that long. */
  when(name: string, isSo: boolean, ms: number, ring: () => void): void {
    if (!isSo || !this.alarms.has(name)) this.set(name, isSo ? this.core.clock.now() + ms : null, ring)
  }

  private wait(name: string, at: number, ring: () => void): () => void {
    const { clock } = this.core
    return clock.after(at - clock.now(), () => {
      this.alarms.delete(name)
      // Timers may run a moment early.
      if (clock.now() < at) return this.set(name, at, ring)
      try {
        atomically(this.core, () => {
          ring()
        })
      } catch (error) {
        // Things have changed since the alarm was set.
        if (!(error instanceof Refusal)) throw error
      }
      this.core.connections.outbox.flush()
    })
  }
}

import type { Clock } from './clock'

/** Newest request wins: every `begin` makes the answers of earlier ones late. */
export class Newest {
  private latest = 0

  /** The answer tells whether this request is still the newest. */
  begin(): () => boolean {
    const mine = ++this.latest
    return () => mine === this.latest
  }

  cancel(): void {
    this.latest++
  }
}

/** One run at a time: whoever calls while one is going on gets its result. */
export function joined<T>(run: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | null = null
  return () => {
    running ??= run().finally(() => {
      running = null
    })
    return running
  }
}

/** One run at a time for what must be true at the end: whoever calls while one is going on waits for another one after it. */
export function renewed(run: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | null = null
  let wanted = false
  async function runAll(): Promise<void> {
    try {
      while (wanted) {
        wanted = false
        await run()
      }
    } finally {
      running = null
    }
  }
  return () => {
    wanted = true
    running ??= runAll()
    return running
  }
}

/** Rejects after `ms`; the work itself goes on. */
export function withLimit<T>(work: Promise<T>, ms: number, clock: Clock, late: () => Error): Promise<T> {
  return new Promise((resolve, reject) => {
    const cancel = clock.after(ms, () => reject(late()))
    work.then(resolve, reject).finally(cancel)
  })
}

export function pause(clock: Clock, ms: number): Promise<void> {
  return new Promise((resolve) => clock.after(ms, resolve))
}

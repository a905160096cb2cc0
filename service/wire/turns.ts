import { Rota, type Asker } from '../core/rota'

/** An honest app never has so many requests waiting, nor longer ones. */
const mostWaiting = 100
const mostKept = 1024 * 1024
/** Longer ones take a while to answer. */
const short = 16 * 1024
/** Beyond this the memory that a request needs is counted by `Intake`. */
export const visitorsLongest = 64 * 1024
/** However many short ones come, a long one has its turn after so many milliseconds. */
const longWaits = 250

interface Work {
  run(): void
  /** What it keeps in memory until then. */
  size: number
}

/**
 * Everybody's requests are answered one after the other, the short ones first, and new ones are read in between: nobody waits
 * longer because somebody else sends many.
 */
export class Turns {
  private readonly short = new Rota<Work>()
  private readonly long = new Rota<Work>()
  private isServing = false
  /** When a long one had its turn. */
  private lastLong = 0

  /** At once, unless others are there; false: too much of the asker's waits. */
  take(asker: Asker, work: Work): boolean {
    const before = this.long.of(asker)
    // Nobody overtakes himself.
    const rota = work.size > short || before.length > 0 ? this.long : this.short
    const waiting = [...before, ...this.short.of(asker)]
    const kept = [...waiting, work].reduce((sum, { size }) => sum + (size > visitorsLongest ? 0 : size), 0)
    if (waiting.length >= mostWaiting || kept > mostKept) return false
    rota.add(asker, work)
    if (!this.isServing) void this.serve()
    return true
  }

  private async serve(): Promise<void> {
    this.isServing = true
    for (let work = this.next(); work; work = this.next()) {
      try {
        work.run()
      } catch (error) {
        // Everybody else still waits.
        console.error(error)
      }
      await othersRead()
    }
    this.isServing = false
  }

  private next(): Work | undefined {
    const now = performance.now()
    const shortOne = now - this.lastLong < longWaits ? this.short.take() : undefined
    if (shortOne) return shortOne
    this.lastLong = now
    return this.long.take() ?? this.short.take()
  }
}

/** The first of these comes before the process reads on, the second one after it. */
function othersRead(): Promise<void> {
  return new Promise((resolve) => setImmediate(() => setImmediate(resolve)))
}

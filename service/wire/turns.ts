/** An honest app never has so many requests waiting, nor longer ones. */
const mostWaiting = 100
const mostKept = 48 * 1024 * 1024

interface Work {
  run(): void
  /** What it keeps in memory until then. */
  size: number
}

/**
 * Lets everybody have his turn: of requests that one asker sends together, one is answered before the others' are read, and
 * so on.
 */
export class Turns {
  private readonly waiting = new Map<unknown, Work[]>()

  /** At once, unless earlier work of the asker waits; false: too much of it does. */
  take(asker: unknown, work: Work): boolean {
    const queue = this.waiting.get(asker)
    if (!queue) {
      void this.serve(asker, work)
      return true
    }
    const kept = queue.reduce((sum, { size }) => sum + size, work.size)
    if (queue.length >= mostWaiting || kept > mostKept) return false
    queue.push(work)
    return true
  }

  private async serve(asker: unknown, first: Work): Promise<void> {
    const queue = [first]
    this.waiting.set(asker, queue)
    for (let work = queue.shift(); work; work = queue.shift()) {
      work.run()
      await othersRead()
    }
    this.waiting.delete(asker)
  }
}

/** The first of these comes before the process reads on, the second one after it. */
function othersRead(): Promise<void> {
  return new Promise((resolve) => setImmediate(() => setImmediate(resolve)))
}

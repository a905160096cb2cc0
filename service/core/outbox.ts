/** What follows from a run, such as its pushes: it happens when all that the run has written is kept and its request is answered. */
export class Outbox {
  private waiting: (() => void)[] = []
  private isScheduled = false

  add(consequence: () => void): void {
    this.waiting.push(consequence)
    if (this.isScheduled) return
    this.isScheduled = true
    setImmediate(() => this.flush())
  }

  flush(): void {
    this.isScheduled = false
    for (const consequence of this.waiting.splice(0)) {
      try {
        consequence()
      } catch (error) {
        // The others have nothing to do with it.
        console.error(error)
      }
    }
  }

  /** A run that fails has no consequences. */
  attempt<T>(run: () => T): T {
    const before = this.waiting.length
    try {
      return run()
    } catch (error) {
      this.waiting.length = before
      throw error
    }
  }
}

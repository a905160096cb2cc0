/*
 * Gives each step to all worker threads at once and adds up their counts. Steps have to run one
 * after another: `run` takes the next message of each worker as its answer, and `fail` belongs to
 * the latest run.
 */
import { Worker } from 'node:worker_threads'
import type { Order, Step } from './steps'
import type { Task } from './solver'

/** Some threads that do each step together. */
export class SolverThreads {
  private readonly workers: Worker[]
  private failure: Error | null = null
  private fail = (_error: Error): void => {}

  constructor(count: number) {
    this.workers = Array.from({ length: count }, () => {
      const worker = new Worker(new URL('./worker.mjs', import.meta.url))
      worker.on('error', (error) => this.end(error))
      worker.on('exit', () => this.end(new Error('a solver thread has ended')))
      worker.unref()
      return worker
    })
  }

  /** Resolves with the sum of what the threads counted. */
  async run(step: Step, code = 0, task?: Task): Promise<number> {
    if (this.failure) throw this.failure
    // Posting copies the order but not shared memory, so all threads see this one counter, which
    // starts at 0 for each step.
    const order: Order = { task, step, code, next: new Int32Array(new SharedArrayBuffer(4)) }
    const counts = this.workers.map((worker) => new Promise<number>((resolve) => {
      worker.once('message', resolve)
      worker.postMessage(order)
    }))
    const failed = new Promise<never>((_resolve, reject) => {
      this.fail = reject
    })
    const all = await Promise.race([Promise.all(counts), failed])
    return all.reduce((sum, count) => sum + count, 0)
  }

  close(): void {
    for (const worker of this.workers) void worker.terminate()
  }

  private end(error: Error): void {
    // The first error stays, as an exit follows it, and makes each later `run` throw at once.
    this.failure ??= error
    this.fail(this.failure)
  }
}

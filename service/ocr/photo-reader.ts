import { Worker } from 'node:worker_threads'
import { systemClock } from '@/core/clock'
import { withLimit } from '@/core/late'
import type { Spot } from './lens'
import type { PhotoReading } from './read-photo'

const mostWaiting = 6

/** Reads photos one after the other in a thread of its own, which is opened for the first. */
export class PhotoReader {
  private worker: Worker | null = null
  private readonly longestReading: number
  private waiting = 0
  private last: Promise<unknown> = Promise.resolve()

  constructor(longestReading: number) {
    this.longestReading = longestReading
  }

  get isBusy(): boolean {
    return this.waiting >= mostWaiting
  }

  read(photo: Uint8Array, corners?: readonly Spot[]): Promise<PhotoReading> {
    this.waiting++
    const reading = this.last.then(() => this.readNow(photo, corners)).finally(() => this.waiting--)
    this.last = reading.catch(() => {})
    return reading
  }

  close(): void {
    void this.worker?.terminate()
    this.worker = null
  }

  private async readNow(photo: Uint8Array, corners?: readonly Spot[]): Promise<PhotoReading> {
    const worker = (this.worker ??= this.open())
    let hear = (_reading: PhotoReading): void => {}
    let fail = (_error: Error): void => {}
    const answer = new Promise<PhotoReading>((resolve, reject) => {
      hear = resolve
      fail = reject
    })
    const end = (): void => fail(new Error('the reader of photos has ended'))
    worker.on('message', hear).on('error', fail).on('exit', end)
    try {
      worker.postMessage({ photo, corners })
      // It reads in real time, whatever the service's clock says.
      return await withLimit(answer, this.longestReading, systemClock, () => new Error('a photo takes too long'))
    } catch (error) {
      this.close()
      throw error
    } finally {
      worker.off('message', hear).off('error', fail).off('exit', end)
    }
  }

  private open(): Worker {
    const worker = new Worker(new URL('./worker.mjs', import.meta.url), { resourceLimits: { maxOldGenerationSizeMb: 512 } })
    worker.unref()
    // Whoever waits for it hears of the error; the next photo gets another one.
    worker.on('error', () => {})
    worker.on('exit', () => {
      if (this.worker === worker) this.worker = null
    })
    return worker
  }
}

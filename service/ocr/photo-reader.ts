import { Worker } from 'node:worker_threads'
import { systemClock } from '@/core/clock'
import { withLimit } from '@/core/late'
import { Rota, type Peer } from '../core/rota'
import type { Spot } from './lens'
import type { PhotoReading } from './read-photo'

/** An app sends one at a time, and gives up after 15 seconds. Visitors who share an address can't be told apart. */
const mostWaiting = { user: 2, visitors: 12 }

/** Reads photos one after the other, everybody's in turn, in a thread of its own, which is opened for the first. */
export class PhotoReader {
  private worker: Worker | null = null
  /** The present worker has read its own code. */
  private ready: Promise<unknown> = Promise.resolve()
  private readonly longestReading: number
  private readonly waiting = new Rota<() => Promise<void>>()
  private isReading = false

  constructor(longestReading: number) {
    this.longestReading = longestReading
  }

  hasPlaceFor(asker: Peer): boolean {
    return this.waiting.of(asker).length < (asker.account === null ? mostWaiting.visitors : mostWaiting.user)
  }

  read(asker: Peer, photo: Uint8Array, corners?: readonly Spot[]): Promise<PhotoReading> {
    return new Promise((resolve, reject) => {
      this.waiting.add(asker, () => this.readNow(photo, corners).then(resolve, reject))
      if (!this.isReading) void this.readAll()
    })
  }

  close(): void {
    void this.worker?.terminate()
    this.worker = null
  }

  private async readAll(): Promise<void> {
    this.isReading = true
    for (let read = this.waiting.take(); read; read = this.waiting.take()) await read()
    this.isReading = false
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
    worker.on('error', fail).on('exit', end)
    try {
      // Its opening isn't counted: on a busy machine each photo would end it before it is there.
      await Promise.race([this.ready, answer])
      worker.on('message', hear)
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
    this.ready = new Promise((resolve) => worker.once('message', resolve))
    // Whoever waits for it hears of the error; the next photo gets another one.
    worker.on('error', () => {})
    worker.on('exit', () => {
      if (this.worker === worker) this.worker = null
    })
    return worker
  }
}

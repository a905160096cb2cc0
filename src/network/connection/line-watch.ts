import type { Clock } from '@/core/clock'
import { Newest } from '@/core/late'
import { emitLineBack, isLineLost, markLineLost } from '@/utils/line-back'

const firstAskMs = 1000
const longestAskMs = 5000
/** Whoever waits so long wonders. */
const silentMs = 3000
/** What fails each time though the service is there shall not be tried all the time. */
const longestPatienceMs = 60_000
const calmMs = 60_000
/** A network that has just come isn't up yet. */
const settleMs = 400

interface LineWatchOptions {
  clock: Clock
  /** Whether the service answers. */
  isThere(): Promise<boolean>
  onNetwork(handler: (network: { online: boolean }) => void): void
  /** The service has been asked and doesn't answer; false when it is back. */
  onSilence(isSilent: boolean): void
}

/**
 * Tells when the line is back, however it was lost. In a tunnel neither the device nor an open socket may notice anything:
 * then a call without an answer is the only sign, or one that takes long while nothing else is answered either, and from there
 * on the service is asked until it is there again.
 */
export class LineWatch {
  private readonly options: LineWatchOptions
  private readonly asks = new Newest()
  /** Until the service is asked for the first time after a loss, and until it is asked again. */
  private patience = firstAskMs
  private delay = firstAskMs
  private backAt = -Infinity
  private stopTimer = () => {}
  private wondering = false

  constructor(options: LineWatchOptions) {
    this.options = options
    options.onNetwork(({ online }) => {
      markLineLost()
      this.asks.cancel()
      this.askAfter(online ? settleMs : longestAskMs)
    })
  }

  /** Hears when a call gets no answer, or none for long. */
  watch<T>(call: Promise<T>): Promise<T> {
    const stopWaiting = this.options.clock.after(silentMs, () => void this.wonder())
    call.then(stopWaiting, () => {
      stopWaiting()
      this.noteLoss()
    })
    return call
  }

  /** Some calls just take their time. */
  private async wonder(): Promise<void> {
    if (this.wondering || isLineLost()) return
    this.wondering = true
    const isThere = await this.options.isThere()
    this.wondering = false
    if (isThere || isLineLost()) return
    markLineLost()
    this.options.onSilence(true)
    this.askAfter(firstAskMs)
  }

  private noteLoss(): void {
    if (isLineLost()) return
    markLineLost()
    if (this.options.clock.now() - this.backAt > calmMs) this.patience = firstAskMs
    this.askAfter(this.patience)
    this.patience = Math.min(2 * this.patience, longestPatienceMs)
  }

  /** Also for whoever has seen it himself. */
  noteBack(): void {
    this.stopTimer()
    this.asks.cancel()
    this.backAt = this.options.clock.now()
    this.delay = firstAskMs
    this.options.onSilence(false)
    emitLineBack()
  }

  private askAfter(ms: number): void {
    this.stopTimer()
    this.stopTimer = this.options.clock.after(ms, () => void this.ask())
  }

  private async ask(): Promise<void> {
    const isCurrent = this.asks.begin()
    const isThere = await this.options.isThere()
    if (!isCurrent()) return
    if (isThere) return this.noteBack()
    this.options.onSilence(true)
    this.patience = firstAskMs
    this.delay = Math.min(2 * this.delay, longestAskMs)
    this.askAfter(this.delay)
  }
}

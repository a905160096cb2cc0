/*
 * Watches over the one engine request that is outstanding, using two timers and a probe of the
 * connection. Each request restarts the slow timer, which resends what never got out or else
 * probes; the stall timer belongs to the ply, runs on through repeated requests and asks anew a
 * limited number of times. A dead connection found by any probe is replaced, within limits on how
 * often. The host decides whether a request is still wanted, and this is asked again after every
 * wait, since the game may have moved on meanwhile.
 */
import type { Clock } from '@/core/clock'
import { usageEventAiMoveFail, usageEventAiMoveProbe, usageEventAiMoveResend } from '@/utils/usage/usage-events'
import type { UsageEvent, UsageFields } from '@/utils/usage/usage-tracker'
import type { AiMoveRequest } from './ai-move-request'

export type ProbeResult = 'ok' | 'dead' | 'offline'
/**
 * "skip" means that no probe was supplied; a retry then goes ahead as if the connection were
 * sound.
 */
type Found = ProbeResult | 'skip'
type Reason = 'slow' | 'stall' | 'manual'

interface WatchdogHost {
  /** Its answer is still wanted. */
  isLive(request: AiMoveRequest): boolean
  setSlow(slow: boolean): void
  setStalled(): void
  reRequest(): void
  resend(request: AiMoveRequest): void
  trackLevel(): UsageFields
}

export interface WatchdogOptions {
  clock: Clock
  track(event: UsageEvent, fields: UsageFields): void
  probeConnection?(ms: number): Promise<ProbeResult>
  /** Drops the present socket. */
  forceReconnect?(): void
}

/** One ply of the engine, however often it is asked for. */
interface Step {
  /**
   * Requests with the same key share the counters below, so asking again doesn't renew the
   * allowance.
   */
  key: string
  probeReconnects: number
  stallRetries: number
  timeoutTracked: boolean
  lastProbe: Found | 'none'
}

const slowMs = 8000
const stallMs = 30_000
const probeMs = 3000
const reconnectSpacingMs = 15_000
/** A request that is younger may still be answered. */
const freshMs = 25_000
const mostStallRetries = 10
const mostSlowReconnects = 2

/** Sees to it that no engine request hangs in silence on a bad connection. */
export class AiRequestWatchdog {
  private readonly host: WatchdogHost
  private readonly options: WatchdogOptions
  private current: AiMoveRequest | null = null
  private step: Step | null = null
  private stopSlowTimer = () => {}
  private stopStallTimer = () => {}
  /**
   * Lets the first reconnect through. It isn't reset between plies, so the spacing holds across
   * them.
   */
  private lastForcedReconnectAt = -Infinity
  private retryInflight = false

  constructor(host: WatchdogHost, options: WatchdogOptions) {
    this.host = host
    this.options = options
  }

  /** True for the first request of a step. */
  onRequest(request: AiMoveRequest, key: string): boolean {
    this.current = request
    const isNewStep = this.step?.key !== key
    if (isNewStep) {
      this.step = { key, probeReconnects: 0, stallRetries: 0, timeoutTracked: false, lastProbe: 'none' }
      // Started only for a new step: if each repeated request restarted it, the stall could be put
      // off again and again.
      this.startStallTimer(this.step)
    }
    this.stopSlowTimer()
    this.stopSlowTimer = this.options.clock.after(slowMs, () => this.onSlow(request))
    return isNewStep
  }

  clear(): void {
    this.stopSlowTimer()
    this.stopStallTimer()
    this.step = null
    this.current = null
  }

  /** The user doesn't want to wait; false when there is nothing to retry. */
  retry(): boolean {
    const request = this.current
    // One retry at a time; repeated taps during a probe would otherwise each send a request.
    if (!request || !this.host.isLive(request) || this.retryInflight) return false
    this.retryInflight = true
    void this.attempt(request, 'manual').finally(() => {
      this.retryInflight = false
    })
    return true
  }

  private onSlow(request: AiMoveRequest): void {
    if (!this.host.isLive(request)) return
    this.host.setSlow(true)
    if (!request.sendFailed) return void this.probe(request, 'slow')
    // Cleared before the resend, so that a new failure can set it again without being overwritten.
    request.sendFailed = false
    this.track(usageEventAiMoveResend, { why: 'net' })
    this.host.resend(request)
  }

  private startStallTimer(step: Step): void {
    this.stopStallTimer()
    this.stopStallTimer = this.options.clock.after(stallMs, () => this.onStall(step))
  }

  private onStall(step: Step): void {
    const request = this.current
    // A timer may fire for a step that has since been replaced; comparing the object, not the key,
    // rules that out.
    if (this.step !== step || !request || !this.host.isLive(request)) return
    this.host.setStalled()
    if (!step.timeoutTracked) {
      step.timeoutTracked = true
      this.track(usageEventAiMoveFail, { stage: 'timeout', fallback: 'none', result: step.lastProbe, acked: Number(request.acked) })
    }
    // No new timer is started here, so after ten retries the ply is left to the user's own retry.
    if (step.stallRetries >= mostStallRetries) return
    step.stallRetries++
    // Set before the attempt, so the next stall comes 30 s from now however long the probe takes.
    this.startStallTimer(step)
    void this.attempt(request, 'stall')
  }

  private async attempt(request: AiMoveRequest, why: 'stall' | 'manual'): Promise<void> {
    const result = await this.probe(request, why)
    if (!this.host.isLive(request)) return
    if (result === 'ok' || result === 'skip') {
      // The stall timer counts from the ply's first request, not the latest one. If that was
      // renewed at 10 s, it is only about 20 s old at the 30 s stall, under the 25 s limit, and is
      // left to be answered; the retry is counted all the same.
      if (why === 'stall' && this.options.clock.now() - request.createdAt < freshMs) return
      this.track(usageEventAiMoveResend, { why })
      this.host.reRequest()
    } else if (result === 'offline' && why === 'manual') {
      this.forceReconnect(why, true)
    }
  }

  private async probe(request: AiMoveRequest, why: Reason): Promise<Found> {
    const { clock, probeConnection } = this.options
    if (!probeConnection) return 'skip'
    // Held from before the wait, so the result is noted on the step that was probed even if
    // another has begun.
    const { step } = this
    const start = clock.now()
    const result = await probeConnection(probeMs).catch(() => 'dead' as const)
    this.track(usageEventAiMoveProbe, { result, why, ms: clock.now() - start, acked: Number(request.acked) })
    if (step) step.lastProbe = result
    if (!this.host.isLive(request)) return result
    // The connection is sound, so the engine is merely taking its time and the warning is
    // withdrawn.
    if (result === 'ok' && why === 'slow') this.host.setSlow(false)
    if (result === 'dead') this.forceReconnect(why)
    return result
  }

  private forceReconnect(why: Reason, atOnce = false): void {
    const { clock, forceReconnect } = this.options
    const { step } = this
    if (!forceReconnect || !step) return
    if (why === 'slow' && step.probeReconnects >= mostSlowReconnects) return
    // With a reconnect at 8 s, a dead probe at 20 s is refused (12 s later) and one at 30 s is let
    // through (22 s later).
    if (!atOnce && clock.now() - this.lastForcedReconnectAt < reconnectSpacingMs) return
    this.lastForcedReconnectAt = clock.now()
    if (why === 'slow') step.probeReconnects++
    forceReconnect()
  }

  private track(event: UsageEvent, fields: UsageFields): void {
    this.options.track(event, { ...fields, ...this.host.trackLevel() })
  }
}

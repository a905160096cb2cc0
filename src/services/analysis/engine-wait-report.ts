/*
 * Times one wait at a time: beginning opens it, resends are counted into it, and settling or
 * dropping closes it, though only settling can track an event.
 */
import type { Clock } from '@/core/clock'
import { usageEventEngineSlow } from '@/utils/usage/usage-events'
import type { UsageEvent, UsageFields } from '@/utils/usage/usage-tracker'

export type WaitOutcome = 'ok' | 'give_up' | 'offline' | 'net'

interface EngineWaitReportOptions {
  clock: Clock
  track(event: UsageEvent, fields: UsageFields): void
  /** What was waited for. */
  fields(): UsageFields
}

const slowMs = 8000

/** Reports how long the user waited for an engine, when that was long or in vain. */
export class EngineWaitReport {
  private readonly options: EngineWaitReportOptions
  /**
   * Null while no wait is open, so settling twice or after a drop reports nothing.
   */
  private startAt: number | null = null
  private resends = 0

  constructor(options: EngineWaitReportOptions) {
    this.options = options
  }

  /**
   * Replaces a wait still open, without reporting it.
   */
  begin(): void {
    this.startAt = this.options.clock.now()
    this.resends = 0
  }

  noteResend(): void {
    this.resends += 1
  }

  drop(): void {
    this.startAt = null
  }

  settle(outcome: WaitOutcome): void {
    if (this.startAt === null) return
    const { clock, track, fields } = this.options
    const ms = clock.now() - this.startAt
    this.drop()
    // An 'ok' at 7999 ms stays silent, at 8000 it is tracked; other outcomes are tracked even at 0
    // ms.
    if (outcome !== 'ok' || ms >= slowMs) track(usageEventEngineSlow, { outcome, ms, resend: this.resends, ...fields() })
  }
}

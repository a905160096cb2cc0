import type { Clock } from '@/core/clock'
import { pause } from '@/core/late'
import { succeeded, type ResultRecord } from '@/core/protocol/result'

interface PayPollOutcome {
  ok: boolean
  /** The service's last word. */
  message: string
  /** It never answered. */
  networkOnly: boolean
}

/** Waits before each query, in ms: after a payment on this phone, and after one that the user says he has made on another. */
export const payPollDelays = [0, 2000, 2000]
export const scanPayPollDelays = [0, 2000]

/** Asks until the payment has arrived, as often as there are delays; never rejects. */
export async function pollPayResult(clock: Clock, query: () => Promise<ResultRecord>, delays: readonly number[] = payPollDelays): Promise<PayPollOutcome> {
  const outcome: PayPollOutcome = { ok: false, message: '', networkOnly: true }
  for (const delay of delays) {
    if (delay > 0) await pause(clock, delay)
    const reply = await query().catch(() => null)
    if (!reply) continue
    Object.assign(outcome, { message: reply.message, networkOnly: false })
    if (succeeded(reply)) return { ...outcome, ok: true }
  }
  return outcome
}

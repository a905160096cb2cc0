import { parseJsonText, record } from '@/core/json'
import { errnoNoRight } from '@/core/protocol/errno'
import { isLocal } from '../core/addresses'
import { atomically, type Core } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import { isSigned, signatureOf } from '../core/signature'

/** What became of a payout, as its company tells it. */
export interface PayoutNotice {
  text: string
  sign: string
}

interface Outcome {
  id: number
  status: 'paid' | 'returned'
}

const paysAfterMs = 60_000
const repeatMs = 10_000

/** Stands in for the company that pays out: after a minute it says by a signed notice that it has. */
export class PayoutDesk {
  private readonly core: Core
  private hear: (notice: PayoutNotice) => void = () => {}

  constructor(core: Core) {
    this.core = core
  }

  listen(hear: (notice: PayoutNotice) => void): void {
    this.hear = hear
  }

  /** Where others reach the service, only a real company's notice settles a payout, unless the stand-in is wanted there. */
  order(id: number, at: number): void {
    const { clock, settings } = this.core
    if (settings.cashier || isLocal(settings.host)) clock.after(Math.max(0, at * 1000 + paysAfterMs - clock.date()), () => this.tell({ id, status: 'paid' }))
  }

  /** Refuses what the company hasn't signed. */
  read({ text, sign }: PayoutNotice): Outcome {
    if (!isSigned(this.core.settings.cashierKey, text, sign)) throw refuse('签名错误', errnoNoRight)
    const { id, status } = record<Outcome>(parseJsonText(text))
    if (status !== 'paid' && status !== 'returned') throw badRequest()
    return { id: Number(id), status }
  }

  tell(outcome: Outcome): void {
    const text = JSON.stringify(outcome)
    try {
      atomically(this.core, () => this.hear({ text, sign: signatureOf(this.core.settings.cashierKey, text) }))
    } catch (error) {
      console.error('[payouts]', error)
      this.core.clock.after(repeatMs, () => this.tell(outcome))
    }
  }
}

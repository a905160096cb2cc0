import { parseJsonText, record } from '@/core/json'
import { errnoNoRight, errnoNotFound } from '@/core/protocol/errno'
import type { PayCompany } from '@/core/protocol/shop'
import { seconds } from '../core/clock'
import { atomically, type Core } from '../core/core'
import { randomToken } from '../core/random'
import { refuse } from '../core/refusal'
import { isSigned, signatureOf } from '../core/signature'
import type { Table } from '../core/store'

export interface CashierPayment {
  /** Whoever knows it may pay: it stands in the address of the cashier's page. */
  id: string
  orderid: string
  method: PayCompany
  /** "heard": the service has credited it. */
  state: 'open' | 'refused' | 'paid' | 'heard'
  /** In fen. */
  amount: number
  title: string
  /** Until when it can be paid. */
  until: number
  paid_at?: number
}

/** Money that has come in from outside. */
export interface Paid {
  /** The payer's own number for it, unique among all. */
  transaction: string
  orderid: string
  amount: number
  at: number
}

export interface Notice {
  text: string
  sign: string
}

const firstNoticeMs = 1000
const repeatMs = 10_000

/**
 * Stands in for the payment companies, and is as strict as they are: it knows payments, not what they are for, and tells the
 * service of each paid one by a signed notice, again and again until it is credited.
 */
export class Cashier {
  private readonly core: Core
  private readonly payments: Table<CashierPayment>
  private hear: (notice: Notice) => void = () => {}
  private isWaiting = false

  constructor(core: Core) {
    this.core = core
    this.payments = core.store.table('cashier_payment')
  }

  /** Gives the order's open payment again. */
  open(facts: Pick<CashierPayment, 'orderid' | 'method' | 'amount' | 'title' | 'until'>): CashierPayment {
    const { orderid, method } = facts
    const known = this.payments.get({ orderid, method, state: 'open' })
    if (known) return known
    const payment: CashierPayment = { ...facts, id: randomToken(this.core.random), state: 'open' }
    this.payments.put(payment)
    return payment
  }

  get(id: string): CashierPayment {
    const payment = this.payments.get({ id })
    if (!payment) throw refuse('没有这笔支付', errnoNotFound)
    return payment
  }

  /** What its user says on the page. One that is settled stays as it is. */
  answer(id: string, pays: boolean): CashierPayment {
    const payment = this.get(id)
    const now = seconds(this.core.clock)
    if (payment.state !== 'open' || now >= payment.until) return payment
    const answered: CashierPayment = pays ? { ...payment, state: 'paid', paid_at: now } : { ...payment, state: 'refused' }
    this.payments.put(answered)
    if (pays) this.tellAfter(firstNoticeMs)
    return answered
  }

  /** What was paid for the order, for a service that asks before it has heard. */
  paidFor(orderid: string): Paid[] {
    return this.payments.find({ orderid }).filter(({ state }) => state === 'paid' || state === 'heard').map(paidOf)
  }

  /** The service hears of payments here; whatever it throws makes the cashier try again. */
  listen(hear: (notice: Notice) => void): void {
    this.hear = hear
  }

  /** After a start: some payments may not have been heard of. */
  resume(): void {
    this.tellAfter(0)
  }

  /** Refuses what the cashier hasn't signed. */
  read({ text, sign }: Notice): Paid {
    if (!isSigned(this.core.settings.cashierKey, text, sign)) throw refuse('签名错误', errnoNoRight)
    const { transaction, orderid, amount, at } = record<Paid>(parseJsonText(text))
    return { transaction: String(transaction), orderid: String(orderid), amount: Number(amount), at: Number(at) }
  }

  private tellAfter(ms: number): void {
    if (this.isWaiting) return
    this.isWaiting = true
    this.core.clock.after(ms, () => this.tell())
  }

  private tell(): void {
    this.isWaiting = false
    for (const payment of this.payments.find({ state: 'paid' })) {
      const text = JSON.stringify(paidOf(payment))
      try {
        atomically(this.core, () => {
          this.hear({ text, sign: signatureOf(this.core.settings.cashierKey, text) })
          this.payments.put({ ...payment, state: 'heard' })
        })
      } catch (error) {
        console.error('[cashier]', error)
        this.tellAfter(repeatMs)
      }
    }
  }
}

function paidOf({ id, orderid, amount, paid_at = 0 }: CashierPayment): Paid {
  return { transaction: `cashier ${id}`, orderid, amount, at: paid_at }
}

import type { Clock } from '@/core/clock'
import { record, textOf } from '@/core/json'
import { errnoOk, errnoReceiptFalse, errnoReceiptOther, errnoReceiptUsed } from '@/core/protocol/errno'
import type { ResultRecord } from '@/core/protocol/result'
import type { StoreReceipt } from '@/core/protocol/shop'
import { KeptList } from '@/utils/kept/kept-list'

export type StoreReceipts = ReturnType<typeof createStoreReceipts>

interface Options {
  clock: Clock
  verify(receipt: StoreReceipt): Promise<ResultRecord>
  /** One of the past has been credited after all. */
  onLateCredit(): void
}

const final: readonly number[] = [errnoOk, errnoReceiptFalse, errnoReceiptUsed, errnoReceiptOther]

/** What a store was paid for: each receipt is kept until the service has decided on it. */
export function createStoreReceipts({ clock, verify, onLateCredit }: Options) {
  /** Whoever waits for the first answer. */
  const waiting = new Map<string, (reply: ResultRecord | null) => void>()

  const kept = new KeptList<StoreReceipt, ResultRecord>('receipt', {
    clock,
    read: readReceipt,
    async send(receipt) {
      const reply = await verify(receipt).catch(() => null)
      const answer = waiting.get(receipt.receipt)
      waiting.delete(receipt.receipt)
      answer?.(reply)
      if (!reply || !final.includes(reply.errno)) return null
      if (!answer && reply.errno === errnoOk) onLateCredit()
      return reply
    },
  })

  return {
    /** The service's first answer; null when it gave none. As long as it is undecided the receipt is sent again. */
    settle: (receipt: StoreReceipt): Promise<ResultRecord | null> =>
      new Promise((resolve) => {
        waiting.set(receipt.receipt, resolve)
        void kept.keep(receipt.transactionId || receipt.orderid, receipt)
      }),
    sendAll: () => kept.sendAll(),
  }
}

export function isFinalReceipt(reply: ResultRecord | null): boolean {
  return reply !== null && final.includes(reply.errno)
}

function readReceipt(stored: unknown): StoreReceipt | null {
  const { orderid, receipt, productId, transactionId, version } = record<StoreReceipt>(stored)
  if (!orderid || !receipt) return null
  return {
    ordertype: 'credit2', orderid: textOf(orderid), receipt: textOf(receipt), productId: textOf(productId), transactionId: textOf(transactionId),
    version: textOf(version),
  }
}

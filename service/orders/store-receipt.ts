import { record } from '@/core/json'
import { isSigned, signatureOf } from '../core/signature'

/** What a store says of a purchase. */
export interface StorePurchase {
  transactionId: string
  productId: string
}

/** A receipt is the purchase as JSON in base64url, a dot and its signature. Null: the store hasn't signed it. */
export function readReceipt(receipt: string, key: string): StorePurchase | null {
  const [body = '', sign = ''] = receipt.split('.')
  if (!isSigned(key, body, sign)) return null
  const { transactionId, productId } = record<StorePurchase>(JSON.parse(Buffer.from(body, 'base64url').toString()))
  return transactionId && productId ? { transactionId: String(transactionId), productId: String(productId) } : null
}

/** For tests, which have no store. */
export function writeReceipt(purchase: StorePurchase, key: string): string {
  const body = Buffer.from(JSON.stringify(purchase)).toString('base64url')
  return `${body}.${signatureOf(key, body)}`
}

import { createHmac, timingSafeEqual } from 'node:crypto'
import { record } from '@/core/json'

/** What a store says of a purchase. */
export interface StorePurchase {
  transactionId: string
  productId: string
}

/** A receipt is the purchase as JSON in base64url, a dot and its signature. Null: the store hasn't signed it. */
export function readReceipt(receipt: string, key: string): StorePurchase | null {
  const [body = '', sign = ''] = receipt.split('.')
  const [expected, given] = [Buffer.from(signOf(body, key)), Buffer.from(sign)]
  if (!key || given.length !== expected.length || !timingSafeEqual(given, expected)) return null
  const { transactionId, productId } = record<StorePurchase>(JSON.parse(Buffer.from(body, 'base64url').toString()))
  return transactionId && productId ? { transactionId: String(transactionId), productId: String(productId) } : null
}

/** For tests, which have no store. */
export function writeReceipt(purchase: StorePurchase, key: string): string {
  const body = Buffer.from(JSON.stringify(purchase)).toString('base64url')
  return `${body}.${signOf(body, key)}`
}

function signOf(body: string, key: string): string {
  return createHmac('sha256', key).update(body).digest('hex')
}

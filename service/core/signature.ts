import { createHmac, timingSafeEqual } from 'node:crypto'

/** How a company signs what it tells the service, with the key that both know. */
export function signatureOf(key: string, text: string): string {
  return createHmac('sha256', key).update(text).digest('hex')
}

/** Without a key nobody is believed. */
export function isSigned(key: string, text: string, sign: string): boolean {
  const [expected, given] = [Buffer.from(signatureOf(key, text)), Buffer.from(sign)]
  return key !== '' && given.length === expected.length && timingSafeEqual(given, expected)
}

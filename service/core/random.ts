import { randomBytes } from 'node:crypto'

/** Answers that many unpredictable bytes. */
export type Random = (bytes: number) => Uint8Array

export const systemRandom: Random = (bytes) => randomBytes(bytes)

/** 192 bits, safe in addresses. */
export function randomToken(random: Random): string {
  return Buffer.from(random(24)).toString('base64url')
}

/** From 0 up to 1. */
export function fraction(random: Random): number {
  return Buffer.from(random(4)).readUInt32BE() / 2 ** 32
}

/*
 * Keeps recent requests in memory, oldest first, and finds them again by operation and person.
 * Bodies are masked on the way in, so the rows never hold the hidden values.
 */
import { isPlainObject, type PlainObject } from '@/core/json'

interface Arrival {
  at: number
  op: string
  uid: number
  body: PlainObject
}

/**
 * Matches anywhere in a field's name and in any case, except `key`, which must be the whole name.
 */
const secret = /token|ticket|code|mobile|phone|password|secret|card|receipt|account|openid|unionid|originuid|uuid|^key$/i
const longestText = 500
const kept = 1000

/** The last requests, without what must not be written down. */
export class Arrivals {
  private rows: Arrival[] = []

  add(arrival: Arrival): void {
    this.rows.push({ ...arrival, body: masked(arrival.body) })
    // Cutting only at the 2001st row, back to the newest 1000, spares a copy on every call.
    if (this.rows.length > 2 * kept) this.rows = this.rows.slice(-kept)
  }

  /** All of them, or those of one operation and one person. */
  of(op: string, uid: number): Arrival[] {
    // An empty `op` or a `uid` of 0 leaves that filter out.
    return this.rows.filter((row) => (!op || row.op === op) && (!uid || row.uid === uid)).slice(-kept)
  }
}

function masked(body: PlainObject): PlainObject {
  return Object.fromEntries(Object.entries(body).map(([name, value]) => [name, secret.test(name) ? '***' : shown(value)]))
}

function shown(value: unknown): unknown {
  if (typeof value === 'string') {
    if (value.startsWith('data:')) return `data: (${value.length})`
    return value.length > longestText ? `${value.slice(0, longestText)}… (${value.length})` : value
  }
  if (isPlainObject(value)) return masked(value)
  // Objects in a list come back through `shown` to `masked`, so their fields are hidden too.
  return Array.isArray(value) ? value.slice(0, 100).map(shown) : value
}

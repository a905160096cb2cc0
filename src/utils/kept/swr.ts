import { isPlainObject, record, type PlainObject } from '@/core/json'
import { currentUid, stored } from '@/utils/stored'

// The last answers of the server, for pages that show them at once and ask for new ones.

const dayMs = 86_400_000

interface Entry {
  v: unknown
  /** When it was written, in ms. */
  t: number
}

const memory = new Map<string, Entry>()

/** null without a user: nothing is kept for visitors. */
export function userScopedKey(key: string): string | null {
  const uid = currentUid()
  return uid ? `${key}:${uid}` : null
}

/** null when there is none, or none so young. */
export function swrRead(key: string | null, maxAgeMs = dayMs): unknown {
  const entry = key === null ? null : (memory.get(key) ?? storedEntry(key).read())
  return entry && Date.now() - entry.t < maxAgeMs ? entry.v : null
}

/** Only what persists is there after a restart. */
export function swrWrite(key: string | null, value: unknown, { persist = false } = {}): void {
  if (key === null || value === null || value === undefined) return
  const entry = { v: value, t: Date.now() }
  memory.set(key, entry)
  if (persist) storedEntry(key).write(entry)
}

export function swrMerge(key: string | null, fields: PlainObject, options?: { persist?: boolean }): void {
  const known = swrRead(key)
  swrWrite(key, { ...record(known), ...fields }, options)
}

function storedEntry(key: string) {
  return stored(`__swr__:${key}`, {
    read: (value): Entry | null => (isPlainObject(value) && typeof value.t === 'number' ? { v: value.v, t: value.t } : null),
  })
}

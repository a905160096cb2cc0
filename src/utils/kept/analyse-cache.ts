import { parseJsonText } from '@/core/json'
import { removeItem } from '@/kit/storage'
import { stored } from '@/utils/stored'

/** All of them would fill the device, and so would those of a few huge records. */
const mostKept = 30
const longest = 150_000

/** The review of a stored record, kept on the device. */
export function analyseCacheKey(id: string | number) {
  return `__analyse_cache_v2__${id}` as const
}

/** The former form is only ever removed. */
function legacyAnalyseCacheKey(id: string | number) {
  return `__analyse_cache_v1__${id}` as const
}

/** Of the records that were reviewed last, the newest at the end. */
const keptIds = stored('__analyse_cache_ids__', { read: flattenIds })

export function readAnalyseCache(id: number): unknown {
  return stored(analyseCacheKey(id), { read: parseJsonText }).read()
}

export function keepAnalyseCache(id: number, review: object): void {
  const text = JSON.stringify(review)
  if (text.length > longest) return dropAnalyseCache(id)
  const ids = [...keptIds.read().filter((known) => known !== id), id]
  dropAnalyseCache(ids.slice(0, -mostKept))
  keptIds.write(ids.slice(-mostKept))
  stored(analyseCacheKey(id), { read: parseJsonText }).write(text)
}

/** A changed record must not be shown with its old review. */
export function dropAnalyseCache(ids: unknown): void {
  for (const id of flattenIds(ids)) {
    removeItem(analyseCacheKey(id))
    removeItem(legacyAnalyseCacheKey(id))
  }
}

/** The numbers and non-blank texts in a value or in lists of any depth. */
export function flattenIds(value: unknown): (string | number)[] {
  if (Array.isArray(value)) return value.flatMap(flattenIds)
  if (typeof value === 'number') return Number.isFinite(value) ? [value] : []
  const text = typeof value === 'string' ? value.trim() : ''
  return text ? [text] : []
}

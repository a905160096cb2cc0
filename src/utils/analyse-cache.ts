import { removeItem } from '@/kit/storage'

/** The review of a stored record, kept on the device. */
export function analyseCacheKey(id: string | number) {
  return `__analyse_cache_v2__${id}` as const
}

/** The former form is only ever removed. */
function legacyAnalyseCacheKey(id: string | number) {
  return `__analyse_cache_v1__${id}` as const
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

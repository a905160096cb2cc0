import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { ListPage } from '@/utils/paged-list'

/** For lists that the server ends with an error number. */
export function pageUntilRefusal<T>(reply: ResultRecord, read: (row: unknown) => T): ListPage<T> {
  return { rows: rowsOf(reply).map(read), finished: !succeeded(reply) }
}

/** For lists that end with a page that isn't full. */
export function pageUntilShort<T>(reply: ResultRecord, read: (row: unknown) => T, size: number): ListPage<T> {
  const rows = rowsOf(reply).map(read)
  return { rows, finished: rows.length < size }
}

export function rowsOf(reply: ResultRecord): unknown[] {
  return succeeded(reply) && Array.isArray(reply.data) ? reply.data : []
}

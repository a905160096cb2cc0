import { records, type FieldsOf } from '@/core/json'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { ListPage } from '@/utils/paged-list'

type ListRow<T> = unknown extends T ? unknown : Extract<T, readonly unknown[]>[number]
/** The protocol's field names with unchecked values. */
type RowOf<T> = FieldsOf<ListRow<T>>

/** For lists that the server ends with an error number. */
export function pageUntilRefusal<T, Row>(reply: ResultRecord<T>, read: (row: RowOf<T>) => Row): ListPage<Row> {
  return { rows: rowsOf(reply).map(read), finished: !succeeded(reply) }
}

/** For lists that end with a page that isn't full. */
export function pageUntilShort<T, Row>(reply: ResultRecord<T>, read: (row: RowOf<T>) => Row, size: number): ListPage<Row> {
  const rows = rowsOf(reply).map(read)
  return { rows, finished: rows.length < size }
}

/** For lists that end with a page without rows. */
export function pageUntilEmpty<T, Row>(reply: ResultRecord<T>, read: (row: RowOf<T>) => Row): ListPage<Row> {
  const rows = rowsOf(reply).map(read)
  return { rows, finished: rows.length === 0 }
}

export function rowsOf<T>(reply: ResultRecord<T>): RowOf<T>[] {
  return succeeded(reply) ? records<ListRow<T>>(reply.data) : []
}

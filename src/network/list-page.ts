import { numberOf, record, records, type FieldsOf } from '@/core/json'
import { listEnd } from '@/core/protocol/list-ends'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { Route, SocketOps } from '@/core/protocol/socket-ops'
import type { ListPage } from '@/utils/paged-list'
import type { ApiClient, ApiOp, Controller, Operation } from './api/api-client'
import { refusalError } from './api/api-reply'
import type { SendMessage } from './connection/send-message'

type ListRow<T> = unknown extends T ? unknown : Extract<T, readonly unknown[]>[number]
/** The protocol's field names with unchecked values. */
type RowOf<T> = FieldsOf<ListRow<T>>

/** What a list of the game server is asked with. */
export type Asked<R extends Route> = SocketOps[R]['req']

/** For rows that are read later. */
export const asSent = <Row>(row: Row): Row => row

/** Asks the game server for pages of its lists; `failure` is what the user reads when it refuses and doesn't say why. */
export function socketLists(sendMessage: SendMessage) {
  return async <R extends Route, Row>(
    route: R, asked: Asked<R>, read: (row: RowOf<SocketOps[R]['res']>) => Row, failure?: string,
  ): Promise<ListPage<Row>> => readPage(await sendMessage(route, asked), read, { name: route, asked, failure })
}

/** The same for the lists of the business API. */
export function apiLists(api: Pick<ApiClient, 'callApi'>) {
  return async <C extends Controller, O extends Operation<C>, Row>(
    controller: C, op: O, asked: ApiOp<C, O>['req'], read: (row: RowOf<ApiOp<C, O>['res']>) => Row, failure?: string,
  ): Promise<ListPage<Row>> => readPage(await api.callApi(controller, op, asked), read, { name: `${controller}/${op}`, asked, failure })
}

interface Request {
  name: string
  asked: object | undefined
  failure?: string
}

/** A page is rows or the end of its list; whatever else was answered is thrown, for the user to read. */
export function readPage<T, Row>(reply: ResultRecord<T>, read: (row: RowOf<T>) => Row, { name, asked, failure }: Request): ListPage<Row> {
  const end = listEnd(name, asked)
  const { errno, data } = reply
  if (end !== 0 && Number(errno) === end && Array.isArray(data) && data.length === 0) return { rows: [], finished: true }
  const rows = allRowsOf(reply, failure).map(read)
  const fullPage = numberOf(record(asked).psize) || 1
  return { rows, finished: end === 0 && rows.length < fullPage }
}

/** The rows of an answer; a refusal is thrown, for the user to read. */
export function allRowsOf<T>(reply: ResultRecord<T>, failure?: string): RowOf<T>[] {
  if (!succeeded(reply)) throw refusalError(reply, failure)
  if (!Array.isArray(reply.data)) throw refusalError({ ...reply, message: '' }, failure)
  return rowsOf(reply)
}

/** None for a refusal: for what a page can do without. */
export function rowsOf<T>(reply: ResultRecord<T>): RowOf<T>[] {
  return succeeded(reply) ? records<ListRow<T>>(reply.data) : []
}

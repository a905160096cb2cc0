import { errnoRecordListEnd } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import { rowsOf } from '@/network/list-page'
import { usePagedList, type KeyedList, type ListPage } from '@/utils/paged-list'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected, recordService } from '@/wiring'
import { chessRecordRowVm, collectedRecordRowVm, matchRecordRowVm, recentGameRowVm, type RecordRowVm } from './record-row'

/** What the user has made, his games, those at the AI levels, and what he has collected. */
export type RecordSource = 'created' | 'recent' | 'levels' | 'collect'

export interface RecordQuery {
  /** A part of the title or of a player's name. */
  title?: string
  /** The folder of a collection. */
  catid?: number
  psize?: number
  /** What a refusal throws that says nothing itself. Without it a refused list has ended. */
  refusal?: string
}

/** Of what the service answers when nothing else is asked for. */
const rowsAPage = 20

function ask(source: RecordSource, page: number, { title, catid = 0, psize }: RecordQuery) {
  const query = { page, ...(psize && { psize }), ...(title && { title }) }
  switch (source) {
    case 'created':
      return recordService.getSelfChesses({ ...query, op: 'publish' })
    case 'recent':
      return recordService.getSelfChesses({ ...query, infoUid: Number(currentUid()) })
    case 'levels':
      return recordService.getSelfChesses({ ...query, type: 2 })
    case 'collect':
      return recordService.getCollects({ psize: rowsAPage, ...query, type: 'chess', catid })
  }
}

const views = {
  created: chessRecordRowVm,
  recent: (row) => recentGameRowVm(row, currentUid()),
  levels: matchRecordRowVm,
  collect: collectedRecordRowVm,
} satisfies Record<RecordSource, (row: RecordRowVm['raw']) => RecordRowVm>

/** Ends with an empty page, or with one that is shorter than it was asked for. */
export async function loadRecordListPage(source: RecordSource, page: number, query: RecordQuery = {}): Promise<ListPage<RecordRowVm>> {
  const { refusal, psize = source === 'collect' ? rowsAPage : 1 } = query
  await ensureSocketConnected()
  const reply = await ask(source, page, query)
  if (refusal && !succeeded(reply) && Number(reply.errno) !== errnoRecordListEnd) throw new Error(reply.message || refusal)
  const rows = rowsOf<unknown>(reply).map(views[source])
  return { rows, finished: rows.length < psize }
}

export type RecordList = KeyedList<RecordRowVm, RecordQuery>

/** One that grows while the user scrolls; `catid` is the folder of a collection. */
export function useRecordList(source: RecordSource, catid?: number): RecordList {
  const initial: RecordQuery = { title: '', ...(catid !== undefined && { catid }) }
  return usePagedList((page, filters) => loadRecordListPage(source, page, filters), initial, { pageSize: rowsAPage, keyOf: ({ id }: RecordRowVm) => id })
}

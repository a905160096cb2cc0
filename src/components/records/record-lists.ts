import { textOf } from '@/core/json'
import { usePagedList, type KeyedList, type ListPage } from '@/utils/paged-list'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected, recordService } from '@/wiring'
import { chessRecordRowVm, collectedRecordRowVm, playerSideRowVm, recentGameRowVm, type RecordRowVm } from './record-row'

/** What the user has made, his games, those at the AI levels, and what he has collected. */
export type RecordListName = 'own' | 'recent' | 'levels' | 'collect'

export interface RecordQuery {
  /** A part of the title or of a player's name. */
  title?: string
  /** The folder of a collection. */
  catid?: number
  psize?: number
  /** What the user reads when the service refuses and doesn't say why. */
  failure?: string
}

const rowsAPage = 20

function ask(list: RecordListName, page: number, { title, catid = 0, psize = rowsAPage, failure }: RecordQuery) {
  const query = { page, psize, ...(title && { title }) }
  switch (list) {
    case 'own':
      return recordService.getSelfChesses({ ...query, op: 'publish' }, failure)
    case 'recent':
      return recordService.getSelfChesses({ ...query, infoUid: Number(currentUid()) }, failure)
    case 'levels':
      return recordService.getSelfChesses({ ...query, type: 2 }, failure)
    case 'collect':
      return recordService.getCollects({ ...query, type: 'chess', catid }, failure)
  }
}

const views = {
  own: chessRecordRowVm,
  recent: (row) => recentGameRowVm(row, currentUid()),
  levels: (row) => playerSideRowVm(row, textOf(row.reduid) === currentUid()),
  collect: collectedRecordRowVm,
} satisfies Record<RecordListName, (row: RecordRowVm['raw']) => RecordRowVm>

export async function loadRecordListPage(list: RecordListName, page: number, query: RecordQuery = {}): Promise<ListPage<RecordRowVm>> {
  await ensureSocketConnected()
  const { rows, finished } = await ask(list, page, query)
  return { rows: rows.map(views[list]), finished }
}

export type RecordList = KeyedList<RecordRowVm, RecordQuery>

/** One that grows while the user scrolls; `catid` is the folder of a collection. */
export function useRecordList(list: RecordListName, catid?: number): RecordList {
  const initial: RecordQuery = { title: '', ...(catid !== undefined && { catid }) }
  return usePagedList((page, filters) => loadRecordListPage(list, page, filters), initial, { pageSize: rowsAPage, keyOf: ({ id }: RecordRowVm) => id })
}

/*
 * Feeds a paged list from library searches that set nothing but the page, waiting for the socket
 * before each one.
 */
import { matchRecordRowVm } from '@/components/records/record-row'
import { libraryService } from '@/page-services'
import { usePagedList } from '@/utils/paged-list'
import { ensureSocketConnected } from '@/wiring'

/** All games of the library, the last ones first. */
export function useNewestGames() {
  return usePagedList(async (page) => {
    await ensureSocketConnected()
    const { rows, finished } = await libraryService.searchChess({ page })
    return { rows: rows.map(matchRecordRowVm), finished }
  })
}

import { playerSideRowVm, type RecordRowVm } from '@/components/records/record-row'
import { textOf } from '@/core/json'
import { libraryService } from '@/page-services'
import { usePagedList } from '@/utils/paged-list'
import { ensureSocketConnected } from '@/wiring'

/** A player's games, all or those against one other; he stands on the left. What the page shows above them comes with the first. */
export function usePlayerGames(playerid: string, loadHead: () => Promise<void>, vsPlayerid?: string) {
  return usePagedList<RecordRowVm>(async (page) => {
    await ensureSocketConnected()
    const [{ rows, finished }] = await Promise.all([libraryService.searchChess({ playerid, vsPlayerid, page }), page === 1 && loadHead()])
    return { rows: rows.map((row) => playerSideRowVm(row, textOf(row.playerid) === playerid, textOf(row.eventName).trim() || '赛事')), finished }
  })
}

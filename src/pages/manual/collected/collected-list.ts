/*
 * Lists the collected positions of a folder, or those found by tag or words, and lets the user
 * open, delete or file them. Ticks and deletions go by `fen`, rows by `id`. Changes to several
 * positions end in `moved`, which drops the ticks and loads the list anew; deleting one just takes
 * out its row.
 */
import { proxyRefs } from 'vue'
import { useCollect } from '@/components/collections/collect'
import { loadCollectedPositions, type CollectedRow } from '@/components/collections/collected-positions'
import { useTicks } from '@/components/lists/ticks'
import { toldChange } from '@/components/records/told-change'
import { toast } from '@/kit/dialogs'
import { eventCollected } from '@/network/records/record-service'
import { handoffToAnalyse } from '@/utils/handoff'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { usePagedList } from '@/utils/paged-list'
import { recordService } from '@/wiring'
import { onChangeAbove } from '../change-above'

const pageSize = 8
const nothingTicked = '请选择局面'

/** By tag, else by words, each in all folders; else one folder. */
interface PositionFilters {
  catid: number
  keyword: string
  tagid: number
}

export type CollectedList = ReturnType<typeof useCollectedList>

/** The positions in one of the user's folders, and what can be done to them. */
export function useCollectedList(folder: number) {
  const initial: PositionFilters = { catid: folder, keyword: '', tagid: 0 }
  // The filters are tried in turn, with 0 and "" counting as unset: `tagid` 5 with `keyword` "x"
  // asks for tag 5 alone, and the folder counts only when both are unset.
  const list = usePagedList(
    (page, { catid, keyword, tagid }) => loadCollectedPositions(tagid ? { tagid } : keyword ? { keyword } : { catid }, page, pageSize),
    initial,
    { pageSize, keyOf: ({ id }: CollectedRow) => id },
  )
  const ticks = useTicks(list, ({ fen }) => fen)
  const collect = useCollect('fen', moved)
  onChangeAbove(eventCollected, moved)

  function moved(): void {
    ticks.leave()
    void list.renew()
  }

  return proxyRefs({
    list,
    ticks,
    collect,
    open({ fen, reverse }: CollectedRow): void {
      // Handed over before navigating, so that the position is there when the next page opens.
      handoffToAnalyse({ fen, flip: reverse })
      void navigatePage('/pages/analyse/index')
    },
    async remove({ id, fen }: CollectedRow): Promise<void> {
      if (!(await queueModal({ title: '提示', content: '是否删除该收藏局面？' }))) return
      const cancel = () => recordService.updateCollect({ type: 'fen', fen, collectType: 'cancel' })
      // Dropping the row leaves the user where he is in the list, and a failed request leaves the
      // row in place.
      if (await toldChange(cancel, '删除成功', '删除失败')) list.drop((row) => row.id === id)
    },
    async removeTicked(): Promise<void> {
      // Taken before the question, so that the number he confirms belongs to the positions that
      // are sent.
      const fen = ticks.ticked
      if (fen.length === 0) return toast(nothingTicked)
      if (!(await queueModal({ title: '提示', content: `确认删除选中的 ${fen.length} 个局面？` }))) return
      const cancel = () => recordService.updateCollect({ type: 'fen', fen, collectType: 'cancel', quotaAware: 1 })
      if (await toldChange(cancel, '删除成功', '操作失败')) moved()
    },
    fileTicked(): void {
      if (ticks.ticked.length === 0) toast(nothingTicked)
      else collect.start({ type: 'fen', fen: ticks.ticked })
    },
  })
}

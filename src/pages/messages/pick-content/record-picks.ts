/*
 * Builds the state of the record picker: four lists, the search words and the step that completes
 * a chosen card. The lists differ only in how they load a page; all of them turn rows into pick
 * items the same way. The search list reads the words when it loads, so a change of the words
 * alone fetches nothing here.
 */
import { computed, proxyRefs, ref } from 'vue'
import { useRecordFolders } from '@/components/records/record-folders'
import { loadRecordListPage } from '@/components/records/record-lists'
import { matchRecordRowVm, type RecordRowVm } from '@/components/records/record-row'
import { libraryService } from '@/page-services'
import type { ListPage } from '@/utils/paged-list'
import { ensureSocketConnected } from '@/wiring'
import { pickList, searchTab, type ContentPicks } from './content-picks'
import { completeRecordCard, recordPickItem } from './record-pick-item'

/** Game records: one's own, and those of everybody. */
export function useRecordPicks() {
  const words = ref('')
  const collected = useRecordFolders()
  const list = (load: (page: number) => Promise<ListPage<RecordRowVm>>) => pickList(load, (row) => [recordPickItem(row)])

  async function search(page: number): Promise<ListPage<RecordRowVm>> {
    // Taken before the first wait, so words typed while the socket connects don't alter this
    // request.
    const keyword = words.value
    // Without words the list ends at once, and no connection is opened for it.
    if (!keyword) return { rows: [], finished: true }
    await ensureSocketConnected()
    const { rows, finished } = await libraryService.searchChess({ keyword, page })
    return { rows: rows.map(matchRecordRowVm), finished }
  }

  const own = list((page) => loadRecordListPage('own', page))
  const recent = list((page) => loadRecordListPage('recent', page))
  const kept = list(collected.load)
  const found = list(search)

  // The lists are made once, outside the computed tabs, so rebuilding the tabs on new words keeps
  // the same lists.
  return proxyRefs({
    title: '选择棋谱',
    placeholder: '搜索棋谱 / 棋手 / 赛事',
    tabs: computed((): ContentPicks['tabs'] => [
      { key: 'own', label: '我创建的', list: own, emptyText: '还没有创建过棋谱' },
      { key: 'recent', label: '最近对局', list: recent, emptyText: '还没有对局记录' },
      { key: 'collect', label: '收藏', list: kept, emptyText: collected.emptyText },
      searchTab(found, words.value),
    ]),
    words,
    collected,
    complete: completeRecordCard,
  })
}

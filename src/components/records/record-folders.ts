import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { folderTabs, type FolderTabs } from '@/components/collections/folder-tabs'
import { allRowsOf } from '@/network/list-page'
import type { ListPage } from '@/utils/paged-list'
import { ensureSocketConnected, recordService } from '@/wiring'
import { loadRecordListPage } from './record-lists'
import type { RecordRowVm } from './record-row'

/** The records that the user has collected, one folder at a time. */
export function useRecordFolders() {
  const folders = shallowRef<FolderTabs>([])
  const folder = ref(0)
  let isRead = false

  /** The folder of last time stays open; an empty one gives way to the first that isn't. */
  async function readFolders(): Promise<void> {
    await ensureSocketConnected()
    folders.value = folderTabs(allRowsOf(await recordService.dealCat({ type: 'getList' })))
    isRead = true
    const isFilled = folders.value.some(({ key, count }) => key === folder.value && count > 0)
    if (!isFilled) folder.value = folders.value.find(({ count }) => count > 0)?.key ?? 0
  }

  return proxyRefs({
    folders,
    folder,
    async load(page: number, psize?: number): Promise<ListPage<RecordRowVm>> {
      if (!isRead) await readFolders()
      return loadRecordListPage('collect', page, { catid: folder.value, psize })
    },
    /** What lies where may have changed. */
    renew: () => void (isRead = false),
    emptyText: computed(() => {
      const name = folders.value.length > 1 && folders.value.find(({ key }) => key === folder.value)?.name
      return name ? `「${name}」里还没有棋谱` : '还没有收藏的棋谱'
    }),
  })
}

import { proxyRefs, ref, shallowRef } from 'vue'
import { numberOf, records } from '@/core/json'
import { folderTypes, type CollectFolder, type CollectsChange } from '@/core/protocol/collections'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { handleCollectLimitError } from '@/services/membership/collect-limit'
import { stored } from '@/utils/stored'
import { ensureSocketConnected, recordService, requireLogin } from '@/wiring'

const number = { read: numberOf }
const lastFolders = {
  fen: stored('fen_collect_to_last_catid', number),
  chess: stored('chess_collect_to_last_catid', number),
}

/** What is collected, without the folder. */
type Item = { type: 'fen'; fen: string; reverse: boolean } | { type: 'fen'; fen: string[] } | { type: 'chess'; id: string | string[] }

export type Collect = ReturnType<typeof useCollect>

/** Puts a position or records into one of the user's folders, which a `ChessCollectPopup` shows; `onFiled` is for a list with several ticked. */
export function useCollect(type: Item['type'], onFiled?: () => void) {
  const [ctype, lastFolder] = [folderTypes[type], lastFolders[type]]
  const open = ref(false)
  const folders = shallowRef<CollectFolder[]>([])
  let pending: Item | null = null

  /** Those that can't be read stay as they were. */
  async function loadFolders(): Promise<void> {
    try {
      await ensureSocketConnected()
      const reply = await recordService.dealCat({ type: 'getList', ctype })
      if (!succeeded(reply)) return
      const rows = records<CollectFolder>(reply.data).map(({ id, name, chessnums, sort }) => ({
        id: numberOf(id), name: String(name ?? ''), chessnums: numberOf(chessnums), sort: numberOf(sort),
      }))
      const last = lastFolder.read()
      folders.value = last ? [...rows.filter(({ id }) => id === last), ...rows.filter(({ id }) => id !== last)] : rows
    } catch {
      // The folder that everybody has is there all the same.
    }
  }

  function start(item: Item): void {
    if (item.type === 'fen' && !String(item.fen).trim()) return toast('无可收藏的局面')
    if (item.type === 'chess' && !item.id) return
    if (!requireLogin({ resume: () => start(item) })) return
    pending = item
    open.value = true
    void loadFolders()
  }

  /** What is ticked stands, and another folder may do. */
  function offerAgain(item: Item): void {
    pending = item
    open.value = true
  }

  return proxyRefs({
    open,
    folders,
    loadFolders,
    start,
    async pick(catid: number): Promise<void> {
      open.value = false
      const item = pending
      pending = null
      if (!item) return
      const change: CollectsChange = { ...item, collectType: 'add', catid, ...(item.type === 'fen' && { quotaAware: 1 }) }
      try {
        await ensureSocketConnected()
        const reply = await recordService.updateCollect(change)
        if (succeeded(reply)) {
          lastFolder.write(catid)
          toast('收藏成功')
          onFiled?.()
        } else if (!handleCollectLimitError(reply)) {
          toast(reply.message || '收藏失败')
          if (onFiled) offerAgain(item)
        }
      } catch {
        toast('网络异常，收藏失败')
        if (onFiled) offerAgain(item)
      }
    },
    async addFolder(name: string): Promise<void> {
      try {
        await ensureSocketConnected()
        const reply = await recordService.dealCat({ type: 'add', name, ctype })
        toast(reply.message || (succeeded(reply) ? '新建成功' : '新建失败'))
        if (succeeded(reply)) await loadFolders()
      } catch {
        toast('网络异常')
      }
      // What is collected waits for a folder all the same.
      open.value = true
    },
  })
}

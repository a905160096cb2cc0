/*
 * Holds the user's folders of one type and changes them: reordering, naming, adding, deleting. A
 * move shows at once, while its order goes to the service after 600 ms without another move, or
 * sooner when editing finishes, naming or deleting begins, or the scope ends. Loading and saving
 * the order share one `Newest`, so an answer that a later request or move has overtaken is
 * dropped.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { folderTabs, type FolderTabs } from '@/components/collections/folder-tabs'
import { toldChange } from '@/components/records/told-change'
import { Newest } from '@/core/late'
import { folderTypes, type FolderRequest, type FolderType } from '@/core/protocol/collections'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { allRowsOf } from '@/network/list-page'
import { toUserErrorText } from '@/network/user-error-text'
import { queueModal } from '@/utils/modal-queue'
import { ensureSocketConnected, recordService } from '@/wiring'

type Folder = FolderTabs[number]
export type MoveWay = 'top' | 'up' | 'down'
export type FolderEdit = ReturnType<typeof useFolderEdit>

/** Several moves in a row are sent once. */
const saveAfter = 600

const contents: Readonly<Record<FolderType, string>> = { [folderTypes.chess]: '棋谱', [folderTypes.fen]: '局面' }

/** The user's folders for records or positions, and the changes that he makes to them. */
export function useFolderEdit(ctype: FolderType) {
  const all = shallowRef<readonly Folder[]>([])
  /** Without the one that everybody has. */
  const own = computed(() => all.value.filter(({ key }) => key !== 0))
  /** Why they couldn't be read. */
  const failure = ref('')
  const editing = ref(false)
  /** Whose name is being written; without an id a new folder's. */
  const named = shallowRef<{ id: number; name: string } | null>(null)
  const newest = new Newest()
  // Undefined while no order waits, which is how `flush` knows that there is nothing to send.
  let saving: ReturnType<typeof setTimeout> | undefined

  // A move made less than 600 ms before leaving would otherwise be lost with the timer.
  onScopeDispose(flush)

  const ask = async (request: FolderRequest) => {
    await ensureSocketConnected()
    return recordService.dealCat(request)
  }
  const change = (request: FolderRequest, done: string, failed: string) => toldChange(() => recordService.dealCat(request), done, failed, { once: request.type === 'add' })

  /** Those that can't be read stay as they were. */
  async function load(): Promise<void> {
    const isNewest = newest.begin()
    try {
      const folders = folderTabs(allRowsOf(await ask({ type: 'getList', ctype })))
      // The old message goes only once folders have come, not when the request starts.
      if (isNewest()) [all.value, failure.value] = [folders, '']
    } catch (error) {
      if (isNewest()) failure.value = toUserErrorText(error, '加载失败，请重试')
    }
  }

  /** Sends an order that still waits for further moves. */
  function flush(): void {
    if (saving === undefined) return
    clearTimeout(saving)
    // Cleared before sending, so that a second `flush` doesn't send the same order again.
    saving = undefined
    void saveOrder()
  }

  async function saveOrder(): Promise<void> {
    const isNewest = newest.begin()
    // The ids are read before the first wait, so the request carries the order as it stood at the
    // call. A lost connection becomes null and is told apart from a refusal below.
    const reply = await ask({ type: 'sort', ctype, ids: own.value.map(({ key }) => key) }).catch(() => null)
    if (!isNewest()) return
    if (reply && succeeded(reply)) all.value = folderTabs(reply.data)
    else {
      toast(reply ? reply.message || '顺序未保存，请稍后再试' : '网络异常，顺序未保存')
      // The moves are already on show though the service hasn't taken them; reading the list again
      // brings back the order that it has.
      await load()
    }
  }

  return proxyRefs({
    all,
    own,
    failure,
    editing,
    named,
    load,
    flush,
    finish(): void {
      editing.value = false
      flush()
    },
    startNaming(folder?: Folder): void {
      flush()
      named.value = folder ? { id: folder.key, name: folder.name } : { id: 0, name: '' }
    },
    async name(name: string): Promise<void> {
      const id = named.value?.id
      // Both a missing id and the 0 that `startNaming` sets for a new folder lead to adding.
      const isDone = await (id ? change({ type: 'update', id, name }, '修改成功', '操作失败') : change({ type: 'add', name, ctype }, '新建成功', '操作失败'))
      if (!isDone) return
      // After a failure `named` stays set, so the name can be sent once more.
      named.value = null
      await load()
    },
    async remove({ key: id }: Folder): Promise<void> {
      flush()
      const content = `是否删除该目录？该目录下的${contents[ctype]}收藏也将删除`
      if (!(await queueModal({ title: '提示', content }))) return
      if (await change({ type: 'delete', id }, '删除成功', '删除失败')) await load()
    },
    move({ key }: Folder, way: MoveWay): void {
      const from = own.value.findIndex((folder) => folder.key === key)
      const to = way === 'top' ? 0 : from + (way === 'up' ? -1 : 1)
      const order = [...own.value]
      const [moved] = order.splice(from, 1)
      // `order` is one shorter here. Of three folders, moving index 1 down gives `to` 2, the new
      // end; moving index 2 down gives 3 > 2 and changes nothing. An unknown folder has `from` -1,
      // where `splice` took the last one, but only out of the copy.
      if (from < 0 || !moved || to === from || to < 0 || to > order.length) return
      order.splice(to, 0, moved)
      // What is on its way was asked for the order of before.
      newest.cancel()
      all.value = [...all.value.filter((folder) => folder.key === 0), ...order]
      clearTimeout(saving)
      saving = setTimeout(flush, saveAfter)
    },
  })
}

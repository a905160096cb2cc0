/*
 * Manages the user's tags and binds them to collected positions, either to one row, together with
 * its remark, or to all ticked rows. `openSingle` or `openTicked` sets what is edited, and `save`
 * then takes the matching way. After a success the rows in the list are patched in place instead
 * of being loaded again, while the tags themselves are read anew. The list and its ticks belong to
 * the caller and are shared with it.
 */
import { proxyRefs, ref, shallowRef, watch } from 'vue'
import { loadPositionTags, type CollectedRow } from '@/components/collections/collected-positions'
import { toldChange } from '@/components/records/told-change'
import type { PositionTag, TagRequest } from '@/core/protocol/collections'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { queueModal } from '@/utils/modal-queue'
import { ensureSocketConnected, recordService } from '@/wiring'
import type { CollectedList } from './collected-list'

export type FenTags = ReturnType<typeof useFenTags>

/** What the user has chosen for the positions that he edits. */
interface TagChoice {
  addIds: number[]
  removeIds: number[]
  remark: string
}

/** The user's tags for collected positions. */
export function useFenTags({ list, ticks }: Pick<CollectedList, 'list' | 'ticks'>) {
  const tags = shallowRef<readonly PositionTag[]>([])
  /** Why they couldn't be read. */
  const failure = ref('')
  /** The positions whose tags are being chosen. */
  const edited = shallowRef<readonly CollectedRow[]>([])
  /** One position, with its remark; else all that are ticked. */
  const single = shallowRef<CollectedRow | null>(null)

  /** Those that can't be read stay as they were. */
  async function load(): Promise<void> {
    failure.value = ''
    try {
      tags.value = await loadPositionTags()
    } catch (error) {
      failure.value = toUserErrorText(error, '加载失败，请重试')
    }
  }

  // Refreshing the list brings the tags up to date as well; the end of a refresh does nothing.
  watch(() => list.refreshing, (refreshing) => void (refreshing && load()))

  const change = (request: TagRequest, done: string, failed: string) => toldChange(() => recordService.dealFenTag(request), done, failed, { once: request.type === 'add' })

  /** Where he is in a long list, the user stays. */
  function retag(changed: (tags: CollectedRow['tags'], row: CollectedRow) => CollectedRow['tags']): void {
    list.list = list.list.map((row) => ({ ...row, tags: changed(row.tags, row) }))
  }

  function show(rows: readonly CollectedRow[], { addIds, removeIds }: Pick<TagChoice, 'addIds' | 'removeIds'>): void {
    const ids = new Set(rows.map(({ id }) => id))
    // Names come from the loaded tags, since the choice holds ids only.
    const added = tags.value.filter(({ id }) => addIds.includes(id)).map(({ id, name }) => ({ id, name }))
    const touched = [...addIds, ...removeIds]
    // Added tags are taken out first, so that none appears twice. A row with tags 1 and 2, adding
    // 2 and 3 and removing 1, loses 1 and 2 and then gets 2 and 3.
    retag((old, { id }) => (ids.has(id) ? [...old.filter((tag) => !touched.includes(tag.id)), ...added] : old))
  }

  /** One after the other up to the first refusal; the answer that counts. */
  async function saveSingle({ id, fen, remark: before }: CollectedRow, { addIds, removeIds, remark }: TagChoice): Promise<ResultRecord | null> {
    // A step with nothing to do is `false` and gets skipped; with no change at all the result is
    // null, which counts as saved.
    const steps = [
      addIds.length > 0 && (() => recordService.dealFenTag({ type: 'bind', fenids: [id], tagids: addIds })),
      removeIds.length > 0 && (() => recordService.dealFenTag({ type: 'unbind', fenids: [id], tagids: removeIds })),
      remark !== before && (() => recordService.updateCollect({ type: 'fen', fen, collectType: 'remark', remark })),
    ]
    for (const step of steps) {
      const reply: ResultRecord | false = step && (await step())
      // Steps before the refusal have already taken effect and aren't undone, which is why `save`
      // refreshes the list then.
      if (reply && !succeeded(reply)) return reply
    }
    return null
  }

  return proxyRefs({
    tags,
    failure,
    load,
    edited,
    single,
    openTicked(): void {
      // Ticks hold `fen`, so the rows are looked up among those loaded in the list.
      const rows = list.list.filter(({ fen }) => ticks.selected.has(fen))
      if (rows.length === 0) return toast('请选择局面')
      // `save` tells the two ways apart by this, so a row left from an earlier `openSingle` must
      // go.
      single.value = null
      edited.value = rows
    },
    openSingle(row: CollectedRow): void {
      single.value = row
      edited.value = [row]
    },
    close: () => void (edited.value = []),
    async save(choice: TagChoice): Promise<void> {
      // Both are read before `edited` is emptied, and stay the same if other rows are opened while
      // the requests run.
      const [rows, row] = [edited.value, single.value]
      edited.value = []
      if (row) {
        try {
          await ensureSocketConnected()
          const refusal = await saveSingle(row, choice)
          toast(refusal ? refusal.message || '操作失败' : '已保存')
          if (refusal) void list.refresh()
          else {
            list.list = list.list.map((other) => (other.id === row.id ? { ...other, remark: choice.remark } : other))
            show(rows, choice)
          }
        } catch {
          toast('网络异常')
          // The connection may have broken after some of the steps, so the list is read again to
          // show what was really saved.
          void list.refresh()
        }
      } else if (choice.addIds.length > 0) {
        const request = { type: 'bind', fenids: rows.map(({ id }) => id), tagids: choice.addIds } as const
        if (!(await change(request, '标签已添加', '操作失败'))) return
        ticks.leave()
        show(rows, choice)
      } else return
      // Reached after a refused or broken single save too, but not when the request for several
      // was refused or had no tag to add.
      await load()
    },
    async add(name: string): Promise<void> {
      if (await change({ type: 'add', name }, '新建成功', '新建失败')) await load()
    },
    async rename(id: number, name: string): Promise<void> {
      if (!(await change({ type: 'update', id, name }, '修改成功', '修改失败'))) return
      // Rows carry their own copies of the tag names, which reading the tags again doesn't touch.
      retag((old) => old.map((tag) => (tag.id === id ? { id, name } : tag)))
      await load()
    },
    async remove(id: number): Promise<void> {
      if (!(await queueModal({ title: '提示', content: '删除标签只解绑、不影响局面收藏本体，确定删除？' }))) return
      if (!(await change({ type: 'delete', id }, '删除成功', '删除失败'))) return
      // A list filtered by the deleted tag has lost its ground: with `tagid` 0 it goes by words or
      // folder again. Otherwise it's enough to take the tag off the rows.
      if (list.filters.tagid === id) void list.applyFilters({ tagid: 0 })
      else retag((old) => old.filter((tag) => tag.id !== id))
      await load()
    },
  })
}

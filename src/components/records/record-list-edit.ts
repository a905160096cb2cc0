import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { numberOf, textOf } from '@/core/json'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { RecordTags } from '@/core/protocol/rows'
import { toast } from '@/kit/dialogs'
import { recordResultOf } from '@/records/game-record'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import type { PagedList } from '@/utils/paged-list'
import { ensureSocketConnected, recordService } from '@/wiring'
import { useCollect } from './collect'
import { chessRecordRowVm, type RecordRowVm } from './record-row'

export type RecordListEdit = ReturnType<typeof useRecordListEdit>

const nothingTicked = '请选择棋谱'

/** Games and official records stay as they are. */
export function canRename({ rowType, raw }: RecordRowVm): boolean {
  return rowType === 'chess' && numberOf(raw.status) !== 1
}

/**
 * Ticks the rows of a list of records, removes them, files them in folders, and changes what is written about one.
 * `remove` takes records off the list, whatever that means there.
 */
export function useRecordListEdit(list: PagedList<RecordRowVm, object>, remove: (ids: string[]) => Promise<ResultRecord>) {
  const isEdit = ref(false)
  const selected = shallowRef<ReadonlySet<string>>(new Set())
  const selectedIds = computed(() => [...new Set(list.list.map(({ id }) => id))].filter((id) => selected.value.has(id)))
  const allChecked = computed(() => list.list.length > 0 && list.list.every(({ id }) => selected.value.has(id)))
  const collect = useCollect('chess', () => void leave().refresh())
  const renamed = shallowRef<RecordRowVm | null>(null)
  const busy = ref(false)

  function leave(): typeof list {
    isEdit.value = false
    selected.value = new Set()
    return list
  }

  /** True when the service has done it; else the user has heard why not. */
  async function ask(request: () => Promise<ResultRecord>, done: string, failed: string): Promise<boolean> {
    if (busy.value) return false
    busy.value = true
    try {
      await ensureSocketConnected()
      const reply = await request()
      toast(succeeded(reply) ? done : reply.message || failed)
      return succeeded(reply)
    } catch {
      toast('网络异常')
      return false
    } finally {
      busy.value = false
    }
  }

  async function removeAll(ids: string[], question: string): Promise<void> {
    if (!(await queueModal({ title: '提示', content: question }))) return
    if (await ask(() => remove(ids), '删除成功', '删除失败')) await leave().refresh()
  }

  function toggle(id: string): void {
    const next = new Set(selected.value)
    if (!next.delete(id)) next.add(id)
    selected.value = next
  }

  return proxyRefs({
    isEdit,
    selected,
    selectedIds,
    allChecked,
    collect,
    busy,
    isRenaming: computed(() => renamed.value !== null),
    toggleEdit(): void {
      if (isEdit.value) leave()
      else if (list.list.length > 0) {
        isEdit.value = true
        void collect.loadFolders()
      }
    },
    toggleSelectAll(): void {
      selected.value = new Set(allChecked.value ? [] : list.list.map(({ id }) => id))
    },
    onRowTap({ id }: RecordRowVm): void {
      if (isEdit.value) toggle(id)
      else if (id) void navigatePage(`/pages/manual/detail?chessid=${encodeURIComponent(id)}`)
    },
    onDeleteSelected(): void {
      const ids = selectedIds.value
      if (ids.length === 0) toast(nothingTicked)
      else void removeAll(ids, `确认删除选中的 ${ids.length} 个棋谱？`)
    },
    onItemDelete({ id }: RecordRowVm): void {
      if (id) void removeAll([id], '确认删除该棋谱？')
    },
    onCollectToOpen(): void {
      if (selectedIds.value.length === 0) toast(nothingTicked)
      else collect.start({ type: 'chess', id: selectedIds.value })
    },
    renameForm: computed((): RecordTags => {
      const { title, eventName, name, redname, blackname, result } = renamed.value?.raw ?? {}
      return {
        title: textOf(title || eventName || name),
        redname: textOf(redname),
        blackname: textOf(blackname),
        result: `${recordResultOf(numberOf(result))}`,
      }
    }),
    onOpenRename(row: RecordRowVm): void {
      if (canRename(row)) renamed.value = row
    },
    onCancelRename: () => void (renamed.value = null),
    async onSubmitRename(form: RecordTags): Promise<void> {
      const row = renamed.value
      if (!row) return
      if (!form.title.trim()) return toast('请输入标题')
      if (!(await ask(() => recordService.editChess({ chessid: row.id, ...form }), '保存成功', '保存失败'))) return
      renamed.value = null
      // Where he is in a long list, the user stays.
      const changed = chessRecordRowVm({ ...row.raw, ...form })
      list.list = list.list.map((other) => (other.id === row.id ? changed : other))
    },
  })
}

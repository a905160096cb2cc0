/*
 * Holds the editing state of a record list: ticked rows, filing into folders, and the form for one
 * record's title, players and result. Deleting and renaming ask the service first and touch the
 * list on screen only after it has agreed, without loading it again. Ticks and filing are left to
 * their own helpers, which share this list's row ids.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { useCollect } from '@/components/collections/collect'
import { useTicks } from '@/components/lists/ticks'
import { numberOf, textOf } from '@/core/json'
import type { RecordTags } from '@/core/protocol/records'
import type { ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { recordResultOf } from '@/records/game-record'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { recordService } from '@/wiring'
import type { RecordList } from './record-lists'
import { chessRecordRowVm, type RecordRowVm } from './record-row'
import { toldChange } from './told-change'

export type RecordListEdit = ReturnType<typeof useRecordListEdit>

const nothingTicked = '请选择棋谱'

/** Games and official records stay as they are. */
export function canRename({ rowType, raw }: RecordRowVm): boolean {
  // Both conditions count: the row must be of type `chess`, and its status must not be 1.
  return rowType === 'chess' && numberOf(raw.status) !== 1
}

/**
 * Ticks the rows of a list of records, removes them, files them in folders, and changes what is written about one.
 * `remove` takes records off the list, whatever that means there; `onFiled` when some may lie elsewhere now.
 */
export function useRecordListEdit(list: RecordList, remove: (ids: string[]) => Promise<ResultRecord>, onFiled = () => {}) {
  const ticks = useTicks(list, ({ id }) => id)
  // Runs after filing: edit mode ends, then the owner hears that records may have moved.
  const collect = useCollect('chess', () => {
    ticks.leave()
    onFiled()
  })
  const renamed = shallowRef<RecordRowVm | null>(null)
  const saving = ref(false)

  // Shared by the single and the ticked delete. A refusal or failure returns early, so rows and
  // ticks stay for another try.
  async function removeAll(ids: string[], question: string): Promise<void> {
    if (!(await queueModal({ title: '提示', content: question }))) return
    if (!(await toldChange(() => remove(ids), '删除成功', '删除失败'))) return
    ticks.leave()
    list.drop(({ id }) => ids.includes(id))
  }

  return proxyRefs({
    ticks,
    collect,
    saving,
    isRenaming: computed(() => renamed.value !== null),
    toggleEdit(): void {
      ticks.toggleEdit()
      // Read after the toggle, so folders are fetched on entering edit mode and not on leaving it.
      if (ticks.isEdit) void collect.loadFolders()
    },
    onRowTap({ id }: RecordRowVm): void {
      // In edit mode a tap ticks the row; otherwise it opens the record, and a row without an id
      // does nothing.
      if (ticks.isEdit) ticks.toggle(id)
      else if (id) void navigatePage(`/pages/manual/detail?chessid=${encodeURIComponent(id)}`)
    },
    onDeleteSelected(): void {
      const ids = ticks.ticked
      if (ids.length === 0) toast(nothingTicked)
      else void removeAll(ids, `确认删除选中的 ${ids.length} 个棋谱？`)
    },
    onItemDelete({ id }: RecordRowVm): void {
      if (id) void removeAll([id], '确认删除该棋谱？')
    },
    onCollectToOpen(): void {
      if (ticks.ticked.length === 0) toast(nothingTicked)
      else collect.start({ type: 'chess', id: ticks.ticked })
    },
    renameForm: computed((): RecordTags => {
      // With no row being renamed, the empty object makes the texts "". The title takes the first
      // filled of three fields: an empty `title` and an `eventName` of "Cup" give "Cup".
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
      // Kept in a constant because cancelling can clear `renamed` while the service is still
      // answering.
      const row = renamed.value
      if (!row || saving.value) return
      if (!form.title.trim()) return toast('请输入标题')
      saving.value = true
      const isSaved = await toldChange(() => recordService.editChess({ chessid: row.id, ...form }), '保存成功', '保存失败')
      saving.value = false
      // On failure `renamed` keeps its row, so the form stays open.
      if (!isSaved) return
      renamed.value = null
      // Where he is in a long list, the user stays.
      const changed = chessRecordRowVm({ ...row.raw, ...form })
      // Only the row with this id is replaced, by one rebuilt from its old raw fields with the
      // form's laid over them; order and length stay.
      list.list = list.list.map((other) => (other.id === row.id ? changed : other))
    },
  })
}

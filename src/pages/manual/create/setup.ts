import { proxyRefs, ref, type Ref } from 'vue'
import { useChessEditRecord } from '@/board/chess-edit'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { TreeGame } from '@/components/tree/move-tree'
import type { TreeSave } from '@/components/tree/tree-save'
import { toast } from '@/kit/dialogs'
import { formatPosition, parsePosition } from '@/rules/position'
import { normalizeFenText } from '@/rules/position-text'
import { queueModal } from '@/utils/modal-queue'

export type RecordSetup = ReturnType<typeof useRecordSetup>

/** Where the new record begins. The one on screen stays until another position stands. */
export function useRecordSetup(game: TreeGame, save: TreeSave, turned: Ref<boolean>) {
  const { tree } = game
  const open = ref(false)
  const editing = ref(false)
  const fenOpen = ref(false)
  const collectedOpen = ref(false)

  function enterRecord(fen: string, flip: boolean): void {
    const isKept = save.savedChessid || save.pendingSaveAsChessid
    // What the user has written about a record that was never saved is meant for this one.
    save.setRecord('', isKept ? undefined : save.form)
    turned.value = flip
    editing.value = false
    tree.start(parsePosition(fen))
  }

  const edit = useChessEditRecord((fen) => enterRecord(fen, edit.turned))

  /** False: it is no position. */
  function startFrom(text: string, flip = false): boolean {
    const fen = normalizeFenText(text)
    if (fen) enterRecord(fen, flip)
    else toast('FEN 不合法')
    return fen !== null
  }

  function editPosition(): void {
    edit.loadFen(formatPosition(tree.exportSource().start), turned.value)
    editing.value = true
  }

  const ways: readonly StepBarItem[] = [
    { label: '导入局面', icon: 'icon-table-import', run: () => void (collectedOpen.value = true) },
    { label: '编辑局面', icon: 'icon-edit', run: editPosition },
    { label: '输入FEN', icon: 'icon-keyboard', run: () => void (fenOpen.value = true) },
  ]

  async function choose({ label: title, run }: StepBarItem): Promise<void> {
    open.value = false
    if (save.saving) return
    if (save.changed && !(await queueModal({ title, content: '将会失去当前的招法，确定吗？' }))) return
    run()
  }

  return proxyRefs({
    open,
    items: ways.map((way) => ({ ...way, run: () => void choose(way) })),
    editing,
    fenOpen,
    collectedOpen,
    board: edit,
    cancel: () => void (editing.value = false),
    submitFen(text: string): void {
      fenOpen.value = !startFrom(text)
    },
    pickCollected(text: string, reverse: boolean): void {
      collectedOpen.value = false
      startFrom(text, reverse)
    },
  })
}

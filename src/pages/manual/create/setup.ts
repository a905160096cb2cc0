/*
 * Offers three ways to give a new record its first position and starts the tree from the one
 * chosen. A choice passes the check for unsaved moves, then the board setup, and ends in begin,
 * which resets the record before the tree.
 */
import { proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import { useBoardSetup } from '@/components/tree/board-setup'
import type { TreeGame } from '@/components/tree/move-tree'
import type { TreeSave } from '@/components/tree/tree-save'
import type { Position } from '@/rules/position'
import { queueModal } from '@/utils/modal-queue'

export type RecordSetup = ReturnType<typeof useRecordSetup>

/** Where the new record begins. */
export function useRecordSetup(game: TreeGame, save: TreeSave, turned: Ref<boolean>) {
  const { tree } = game
  const open = ref(false)

  function begin(position: Position): void {
    // Has to be read before setRecord replaces the record that these ids tell of.
    const isKept = save.savedChessid || save.pendingSaveAsChessid
    // What the user has written about a record that was never saved is meant for this one.
    save.setRecord('', isKept ? undefined : save.form)
    tree.start(position)
  }

  const setup = useBoardSetup(turned, {
    begin,
    // Without a flip the board goes back to unturned, even if the user had turned it.
    take(position, flip = false) {
      turned.value = flip
      begin(position)
    },
    unreadable: { written: 'FEN 不合法', collected: 'FEN 不合法' },
  })

  const ways: readonly StepBarItem[] = [
    { label: '导入局面', icon: 'icon-table-import', run: () => void (setup.collectedOpen.value = true) },
    { label: '编辑局面', icon: 'icon-edit', run: () => setup.edit(tree.exportSource().start) },
    { label: '输入FEN', icon: 'icon-keyboard', run: () => void (setup.fenOpen.value = true) },
  ]

  // The list closes first. Nothing happens during a save, and a declined question leaves moves and
  // tags as they were.
  async function choose({ label: title, run }: StepBarItem): Promise<void> {
    open.value = false
    if (save.saving) return
    if (save.changed && !(await queueModal({ title, content: '将会失去当前的招法，确定吗？' }))) return
    run()
  }

  // The items run through choose and not directly, so none of them skips the question about lost
  // moves.
  return proxyRefs({ ...setup, open, items: ways.map((way) => ({ ...way, run: () => void choose(way) })) })
}

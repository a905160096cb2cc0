import { computed, proxyRefs, ref, watch } from 'vue'
import type { BoardArrow } from '@/board/board-view'
import { toast } from '@/kit/dialogs'
import { parseMoveCoords } from '@/rules/move-text'
import { queueModal } from '@/utils/modal-queue'
import type { TreeGame } from './move-tree'

const arrowColor = '#00aa00'

export type BranchForks = ReturnType<typeof useBranchChoice>

/** The forks of a game: numbered arrows on the board, and a dialog with the same numbers for the way on. */
export function useBranchChoice(game: TreeGame) {
  const { tree } = game
  /** Where the user is asked which way to go on, "" for nowhere. */
  const asked = ref('')
  const options = computed(() => (game.state.branchCount > 1 ? tree.branchOptions() : []))
  // Whoever else moves takes the question away.
  watch(() => game.position, (position) => {
    if (position !== asked.value) asked.value = ''
  })

  const visible = computed(() => asked.value !== '' && asked.value === game.position && options.value.length > 0)
  const arrows = computed((): BoardArrow[] => options.value.flatMap(({ step, childIdx }) => {
    const move = parseMoveCoords(step)
    return move ? [{ ...move, color: arrowColor, label: String(childIdx + 1) }] : []
  }))

  return proxyRefs({
    visible,
    options,
    arrows,
    /** With what else the board advises; while the user is asked, only the numbers stand there. */
    arrowsWith: (tips: readonly BoardArrow[]): BoardArrow[] => [...arrows.value, ...(visible.value ? [] : tips)],
    /** One step on; at a fork the user is asked. */
    tryNext(): boolean {
      const { advanced } = tree.next()
      asked.value = advanced ? '' : game.position
      return advanced
    },
    choose(childIdx: number): void {
      asked.value = ''
      tree.advanceToChild(childIdx)
    },
    cancel(): void {
      asked.value = ''
    },
    async remove(childIdx: number): Promise<void> {
      const parentId = tree.currentNodeId()
      const childId = tree.liveChildren(parentId)[childIdx]
      if (!(await queueModal({ title: '删除分支', content: '该分支及其后续变着将被删除，确定吗？' }))) return
      asked.value = ''
      const isThere = tree.currentNodeId() === parentId
      if (!isThere || !tree.deleteChild(tree.liveChildren(parentId).indexOf(childId))) toast('该分支不能删除')
    },
  })
}

import { proxyRefs, ref, type Ref } from 'vue'
import { useChessEditRecord } from '@/board/chess-edit'
import { toast } from '@/kit/dialogs'
import { formatPosition } from '@/rules/position'
import { queueModal } from '@/utils/modal-queue'
import type { OpeningTree } from './opening-tree'

export type RootEdit = ReturnType<typeof useRootEdit>

/** Begins the walk at another position. The one on screen stays until that stands. */
export function useRootEdit({ session }: OpeningTree, turned: Ref<boolean>) {
  const editing = ref(false)
  const fenOpen = ref(false)
  const collectedOpen = ref(false)

  const edit = useChessEditRecord((fen) => {
    turned.value = edit.turned
    editing.value = false
    session.resetFromFen(fen)
  })

  /** False: it is no position. */
  function startFrom(text: string): boolean {
    const taken = session.resetFromFen(text)
    if (!taken) toast('fen数据不合法')
    return taken
  }

  return proxyRefs({
    editing,
    fenOpen,
    collectedOpen,
    board: edit,
    async open(): Promise<void> {
      const question = { title: '编辑棋盘', content: '编辑棋盘将会失去所有的招法，确认编辑吗？', confirmText: '编辑' }
      if (session.hasMoves() && !(await queueModal(question))) return
      edit.loadFen(formatPosition(session.getState().position), turned.value)
      editing.value = true
    },
    cancel: () => void (editing.value = false),
    submitFen(text: string): void {
      fenOpen.value = !startFrom(text)
    },
    pickCollected(text: string): void {
      collectedOpen.value = false
      startFrom(text)
    },
  })
}

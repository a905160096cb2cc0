/*
 * Lets the user replace the tree's starting position, by the board editor, by a written FEN or
 * from the collection; each way ends in `startFrom` of the session.
 */
import { proxyRefs, type Ref } from 'vue'
import { useBoardSetup } from '@/components/tree/board-setup'
import type { Position } from '@/rules/position'
import { queueModal } from '@/utils/modal-queue'
import type { OpeningTree } from './opening-tree'

export type RootEdit = ReturnType<typeof useRootEdit>

/** Begins the walk at another position. */
export function useRootEdit({ session }: OpeningTree, turned: Ref<boolean>) {
  const begin = (position: Position) => session.startFrom(position)
  const setup = useBoardSetup(turned, { begin, take: begin, unreadable: { written: 'fen数据不合法', collected: 'fen数据不合法' } })

  return proxyRefs({
    ...setup,
    async open(): Promise<void> {
      const question = { title: '编辑棋盘', content: '编辑棋盘将会失去所有的招法，确认编辑吗？', confirmText: '编辑' }
      // The warning comes only if there are moves to lose. Whoever declines it keeps the walk, as
      // the editor hasn't been opened yet.
      if (session.hasMoves() && !(await queueModal(question))) return
      setup.edit(session.getState().position)
    },
  })
}

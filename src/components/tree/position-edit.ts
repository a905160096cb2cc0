/*
 * Leads from an analysed game to the board editor and back. Opening asks first when there are
 * moves to lose, then stops the analysis and passes the position to the board setup; an import
 * through `take` goes the same way. `begin` puts a new tree in place of the old one, while
 * cancelling leaves the tree alone and asks the session to analyse the current position again.
 */
import { proxyRefs, type Ref } from 'vue'
import type { EditCheck } from '@/board/chess-edit'
import { toast } from '@/kit/dialogs'
import type { Position } from '@/rules/position'
import { queueModal } from '@/utils/modal-queue'
import type { Analysis } from './analysis'
import { useBoardSetup } from './board-setup'
import type { TreeGame } from './move-tree'

export type PositionEdit = ReturnType<typeof usePositionEdit>

/** Sets up another position in place of the analysed game. */
export function usePositionEdit(
  game: TreeGame, { session }: Pick<Analysis, 'session'>, turned: Ref<boolean>, onNewTree: () => void, check?: EditCheck,
) {
  const setup = useBoardSetup(turned, {
    begin(position) {
      onNewTree()
      game.tree.start(position)
    },
    take: (position, flip) => void enter(position, flip).then((entered) => entered && toast('已导入，确认后点完成')),
    unreadable: { written: 'fen数据不合法', collected: '当前FEN不合法' },
    onCancel() {
      turned.value = setup.board.turned
      // The computer may have been thinking about its move.
      session.analyzeCurrent(true)
    },
    check,
  })

  /** Whether the user went on to the editor. */
  async function enter(position: Position, flip?: boolean): Promise<boolean> {
    // A tree without moves has `maxStep` 0 and loses nothing, so the question is skipped.
    const isAsked = game.state.maxStep > 0
    if (isAsked && !(await queueModal({ title: '编辑局面', content: '进入编辑将清空当前分析的着法树，确定？' }))) return false
    session.stopAnalyse()
    setup.edit(position, flip)
    return true
  }

  return proxyRefs({ ...setup, open: () => enter(game.tree.currentPosition()) })
}

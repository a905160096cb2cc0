import { proxyRefs, ref, type Ref } from 'vue'
import { useChessEditRecord, type EditCheck } from '@/board/chess-edit'
import { toast } from '@/kit/dialogs'
import { parsePosition } from '@/rules/position'
import { normalizeFenText } from '@/rules/position-text'
import { queueModal } from '@/utils/modal-queue'
import type { Analysis } from './analysis'
import type { TreeGame } from './move-tree'

export type PositionEdit = ReturnType<typeof usePositionEdit>

/** Sets up another position in place of the analysed game, which stays until the new one stands. */
export function usePositionEdit(
  game: TreeGame, { session }: Pick<Analysis, 'session'>, turned: Ref<boolean>, onNewTree: () => void, check?: EditCheck,
) {
  const editing = ref(false)
  const fenOpen = ref(false)
  const collectedOpen = ref(false)

  function leave(): void {
    editing.value = false
    turned.value = edit.turned
  }

  const edit = useChessEditRecord((fen) => {
    // The user may have gone back while the position was checked.
    if (!editing.value) return
    leave()
    onNewTree()
    game.tree.start(parsePosition(fen))
  }, check)

  /** Whether the user went on to the editor. */
  async function enter(fen: string, flip = turned.value): Promise<boolean> {
    const isAsked = game.state.maxStep > 0
    if (isAsked && !(await queueModal({ title: '编辑局面', content: '进入编辑将清空当前分析的着法树，确定？' }))) return false
    session.stopAnalyse()
    edit.loadFen(fen, flip)
    editing.value = true
    return true
  }

  async function take(text: string, wrong: string, flip?: boolean): Promise<void> {
    const fen = normalizeFenText(text)
    if (!fen) return toast(wrong)
    fenOpen.value = false
    if (await enter(fen, flip)) toast('已导入，确认后点完成')
  }

  return proxyRefs({
    editing,
    fenOpen,
    collectedOpen,
    board: edit,
    open: () => enter(game.position),
    submitFen: (text: string) => take(text, 'fen数据不合法'),
    pickCollected(text: string, reverse: boolean): void {
      collectedOpen.value = false
      void take(text, '当前FEN不合法', reverse)
    },
    cancel(): void {
      leave()
      // The computer may have been thinking about its move.
      session.analyzeCurrent(true)
    },
  })
}

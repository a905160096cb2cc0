import type { TreeGame } from '@/components/tree/move-tree'
import { queueModal } from '@/utils/modal-queue'
import { navigateBackOrHome } from '@/utils/navigation'

export type Leaving = ReturnType<typeof useLeaving>

/** A game that was analysed goes with the page: its moves are asked about first. */
export function useLeaving(game: TreeGame) {
  let leaves = false
  let asks = false

  async function ask(): Promise<void> {
    if (leaves || asks) return
    asks = true
    const agreed = game.state.maxStep === 0 || (await queueModal({ title: '退出分析', content: '分析记录不会保存，确定退出吗？' }))
    asks = false
    if (!agreed) return
    leaves = true
    void navigateBackOrHome()
  }

  return {
    ask,
    /** True: the page stays until the user has answered. */
    holdsBack(): boolean {
      if (leaves || game.state.maxStep === 0) return false
      void ask()
      return true
    },
  }
}

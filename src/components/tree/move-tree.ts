import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import type { Side } from '@/rules/board'
import type { MovePoints } from '@/rules/move-text'
import { formatPosition } from '@/rules/position'
import { MoveTreeController } from '@/rules/tree/move-tree-controller'

export type TreeGame = ReturnType<typeof useMoveTree>

/** A game with variations that the user plays and browses, as `useBoardPlay` and a page's other features know it. */
export function useMoveTree() {
  const tree = new MoveTreeController()
  const state = shallowRef(tree.getState())
  tree.onStateChange((next) => void (state.value = next))
  onScopeDispose(() => tree.destroy())

  return proxyRefs({
    tree,
    state,
    position: computed(() => (state.value.ready ? formatPosition(state.value.position) : '')),
    lastMove: computed(() => state.value.lastMove),
    mover: computed((): Side | null => (state.value.ready ? state.value.position.side : null)),
    play: (move: MovePoints) => tree.tryUserMove(move),
  })
}

import { computed, proxyRefs } from 'vue'
import type { BoardArrow } from '@/board/board-view'
import { bestColor, gradeBadge } from '@/components/analysis/grade-badge'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { TreeGame } from '@/components/tree/move-tree'
import { parseMoveCoords } from '@/rules/move-text'
import type { Review } from './review'

/** What the board says about the move that was played last: how good it was, and what was best. */
export function useStepMarks(game: TreeGame, review: Review, forks: BranchForks) {
  /** During a run the board is ahead of the scores. */
  const compare = computed(() => (review.step === game.state.stepIndex ? review.compare : null))

  return proxyRefs({
    badge: computed(() => gradeBadge(game.lastMove, compare.value?.actual.grade)),
    arrows: computed((): BoardArrow[] => {
      const { redundant, ai } = compare.value ?? {}
      if (redundant) return forks.arrowsWith(game.lastMove ? [{ ...game.lastMove, color: bestColor }] : [])
      const better = parseMoveCoords(ai?.line.steps[0])
      // The star is seen also where the piece that would be taken stands next to its taker.
      return forks.arrowsWith(better ? [{ ...better, color: bestColor, label: '★' }] : [])
    }),
  })
}

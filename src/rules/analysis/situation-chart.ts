import type { MoveTreeController } from '../tree/move-tree-controller'
import { scoreSeriesFromBranches, scoreSeriesFromList } from './chart-series'

/** What the score chart of a game under way draws, from one score for each ply. */
export function situationChart(scores: readonly (number | null | undefined)[], currentStepIndex: number) {
  return {
    branches: [scoreSeriesFromList(scores)],
    currentBranchIndex: 0,
    currentStepIndex,
    ...frameOf(Math.max(0, scores.length - 1)),
  }
}

/** The same for a game with variations: all of them, or beside the main line only the one on screen. */
export function treeChart(tree: MoveTreeController, { mainLineOnly = false, endGameAt = 0 } = {}) {
  const { currentBranchIndex: shown, stepIndex, maxStep } = tree.getState()
  const branchList = tree.getBranchList().filter((_, index) => !mainLineOnly || index === 0 || index === shown)
  const currentBranchIndex = Math.min(shown, branchList.length - 1)
  const branches = scoreSeriesFromBranches({ branchList, nodes: tree.getNodes(), activeBranchIdx: currentBranchIndex })
  if (!branches) return null
  const { rawScores } = branches[currentBranchIndex]
  const lastScored = rawScores.reduce<number>((last, score, ply) => (score === null ? last : ply), -1)
  return {
    branches,
    currentBranchIndex,
    currentStepIndex: lastScored < 0 ? stepIndex : Math.min(stepIndex, lastScored),
    ...frameOf(maxStep, endGameAt),
  }
}

function frameOf(maxStep: number, endGameAt = 0) {
  return {
    theme: 'light' as const,
    maxStep,
    axisLen: Math.max(maxStep + 1, 11),
    phaseMarkers: { midGameAt: maxStep > 20 ? 20 : null, endGameAt: endGameAt || null },
  }
}

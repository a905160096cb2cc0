import { scoreSeriesFromList } from './chart-series'

/** What the score chart of a game under way draws, from one score for each ply. */
export function situationChart(scores: readonly (number | null | undefined)[], currentStepIndex: number) {
  const maxStep = Math.max(0, scores.length - 1)
  return {
    branches: [scoreSeriesFromList(scores)],
    currentBranchIndex: 0,
    theme: 'light' as const,
    currentStepIndex,
    maxStep,
    axisLen: Math.max(maxStep + 1, 11),
    phaseMarkers: { midGameAt: maxStep > 20 ? 20 : null, endGameAt: null },
  }
}

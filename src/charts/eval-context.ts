import type { ChartSeries } from '@/rules/analysis/chart-series'

/** The scores of a game and where it stands, as the score chart draws them. Plies count from the start position. */
export interface ChartContext {
  branches: ChartSeries[]
  currentBranchIndex: number
  currentStepIndex: number
  /** The last ply of the shown line. */
  maxStep: number
  /** The chart is at least this many plies wide. */
  axisLen: number
  /** Where the middle game and the ending begin. */
  phaseMarkers: { midGameAt: number | null; endGameAt: number | null } | null
  /** The moves of the first branch that cost the game, in the colours of their grades. */
  faults?: readonly { ply: number; color: string }[]
  /** Dark unless given. */
  theme?: 'light' | 'dark'
}

export function currentSeries({ branches, currentBranchIndex }: ChartContext): ChartSeries {
  return branches[Math.max(0, Math.min(currentBranchIndex, branches.length - 1))]
}

/** How many plies the x axis holds, the start position included. */
export function axisPlies({ branches, axisLen }: ChartContext): number {
  return branches.reduce((longest, { rawY }) => Math.max(longest, rawY.length), Math.max(axisLen, 11))
}

/** Where a phase begins, and on which side of its line it is named. */
export function phasesOf(context: ChartContext): { ply: number; move: number; name: string; side: 'left' | 'right' }[] {
  const { midGameAt, endGameAt } = context.phaseMarkers ?? {}
  return [{ ply: midGameAt ?? 0, name: '中局' }, { ply: endGameAt ?? 0, name: '残局' }]
    .filter(({ ply }) => ply > 0)
    // At the end of the axis there is no room to its right.
    .map(({ ply, name }) => ({ ply, move: Math.floor(ply / 2), name, side: ply > 0.85 * axisPlies(context) ? 'left' : 'right' }))
}

/** Equal for two contexts that draw the same picture in the same theme; "" without one. */
export function chartContextKey(context: ChartContext | null | undefined): string {
  if (!context) return ''
  const { branches, currentStepIndex, maxStep, axisLen, currentBranchIndex, phaseMarkers, faults = [] } = context
  const lines = branches.map(({ id, rawScores, forkAt, forkRank }) =>
    [`B${id}:${rawScores.join()}`, forkAt.map(Number).join(''), forkRank.join()].join('#'))
  const place = `s${currentStepIndex}|m${maxStep}|a${axisLen}|bi${currentBranchIndex}`
  return [...lines, `${place}|mid${phaseMarkers?.midGameAt ?? '_'}|end${phaseMarkers?.endGameAt ?? '_'}|f${faults.map(({ ply }) => ply).join()}`].join('@')
}

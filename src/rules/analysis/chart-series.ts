import type { Branch } from '../tree/branches'
import { liveChildIds, type TreeNode } from '../tree/tree-node'
import { logScaleScore } from './score-text'

/** One line of the score chart; every list has an entry for each ply, the start position first. */
export interface ChartSeries {
  id: number
  /** Squashed scores, null where there is none. */
  rawY: (number | null)[]
  rawScores: (number | null)[]
  nodeIds: readonly number[]
  /** The line forks after this ply. */
  forkAt: boolean[]
  /** Which of several continuations this ply is, counted from 1; 0 where there is no choice. */
  forkRank: number[]
}

function scoreOrNull(score: unknown): number | null {
  return typeof score === 'number' && Number.isFinite(score) ? score : null
}

function squashed(scores: (number | null)[]): (number | null)[] {
  return scores.map((score) => (score === null ? null : logScaleScore(score)))
}

/** For games that keep one score a ply and no tree. */
export function scoreSeriesFromList(scores: readonly unknown[] | null | undefined): ChartSeries {
  const rawScores = (scores ?? []).map(scoreOrNull)
  return {
    id: 0,
    rawY: squashed(rawScores),
    rawScores,
    nodeIds: rawScores.map((_, ply) => ply),
    forkAt: rawScores.map(() => false),
    forkRank: rawScores.map(() => 0),
  }
}

export interface BranchScores {
  branchList: readonly Branch[]
  nodes: readonly TreeNode[]
  activeBranchIdx: number
  /** Replace those of the shown branch, as far as they are known. */
  activeRawScores?: readonly unknown[]
}

/** A series for each branch of a move tree; null without one. */
export function scoreSeriesFromBranches({ branchList, nodes, activeBranchIdx, activeRawScores }: BranchScores): ChartSeries[] | null {
  if (!branchList.length) return null
  const children = nodes.map((node) => liveChildIds(nodes, node))
  const choices = (id: number) => (children[id]?.length > 1 ? children[id] : null)
  const active = Math.max(0, Math.min(activeBranchIdx || 0, branchList.length - 1))
  return branchList.map(({ id, nodeIds }, index) => {
    const newer = index === active ? activeRawScores : undefined
    const rawScores = nodeIds.map((nodeId, ply) => scoreOrNull(newer?.[ply]) ?? scoreOrNull(nodes[nodeId]?.score))
    return {
      id,
      rawY: squashed(rawScores),
      rawScores,
      nodeIds,
      forkAt: nodeIds.map((nodeId) => choices(nodeId) !== null),
      forkRank: nodeIds.map((nodeId, ply) => (choices(nodeIds[ply - 1])?.indexOf(nodeId) ?? -1) + 1),
    }
  })
}

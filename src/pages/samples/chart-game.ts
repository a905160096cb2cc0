import { scoreSeriesFromBranches, type ChartSeries } from '@/rules/analysis/chart-series'
import { startPosition } from '@/rules/position'
import { listBranches } from '@/rules/tree/branches'
import { createTreeNode, type TreeNode } from '@/rules/tree/tree-node'

/** Swings to and fro, wider towards the end. */
function scoreAt(ply: number, from = 0): number {
  return Math.round(Math.sin(ply / 7) * (20 + ply * 6) + Math.cos(ply * 1.7) * 25 + from * ply)
}

function addLine(nodes: TreeNode[], from: number, length: number): void {
  for (let parent = from, left = length; left > 0; left--) {
    const id = nodes.length
    const node = createTreeNode({ id, pater: parent, position: startPosition, indexOnBranch: nodes[parent].indexOnBranch + 1 })
    node.score = scoreAt(node.indexOnBranch, from)
    nodes[parent].child.push(id)
    nodes.push(node)
    parent = id
  }
}

/** A game of 120 plies, whose nodes are numbered like its plies, with two variations. */
export function sampleBranches(): ChartSeries[] {
  const nodes = [createTreeNode({ position: startPosition })]
  nodes[0].score = 0
  addLine(nodes, 0, 120)
  addLine(nodes, 20, 25)
  addLine(nodes, 21, 12)
  return scoreSeriesFromBranches({ branchList: listBranches(nodes), nodes, activeBranchIdx: 0 }) ?? []
}

/** The last scores are still being worked out. */
export const sampleScores = Array.from({ length: 61 }, (_, ply) => (ply > 57 ? null : scoreAt(ply)))

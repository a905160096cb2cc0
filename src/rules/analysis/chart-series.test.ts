/*
 * Checks the chart lines made from a plain score list and from a move tree with forks.
 */
import { expect, it } from 'vitest'
import { startPosition } from '../position'
import { listBranches } from '../tree/branches'
import { createTreeNode } from '../tree/tree-node'
import { scoreSeriesFromBranches, scoreSeriesFromList } from './chart-series'

it('charts a list of scores', () => {
  // Only finite numbers count as scores, so the text '35' leaves a gap like null does.
  expect(scoreSeriesFromList([null, 50, '35', -50])).toEqual({
    id: 0,
    rawY: [null, 10_000, null, -10_000],
    rawScores: [null, 50, null, -50],
    nodeIds: [0, 1, 2, 3],
    forkAt: [false, false, false, false],
    forkRank: [0, 0, 0, 0],
  })
})

it('charts every branch of a tree', () => {
  // Node 0 has the children 1, 2 and 3, and node 4 follows 2; the scores are 50 times the id.
  const nodes = [-1, 0, 0, 0, 2].map((pater, id) => createTreeNode({ id, position: startPosition, pater }))
  nodes[0].child = [1, 2, 3]
  nodes[2].child = [4]
  nodes.forEach((node) => (node.score = 50 * node.id))
  const chart = (activeBranchIdx: number, activeRawScores?: unknown[]) =>
    scoreSeriesFromBranches({ branchList: listBranches(nodes), nodes, activeBranchIdx, activeRawScores })

  expect(chart(0)?.[0]).toEqual({
    id: 0, nodeIds: [0, 2, 4], rawScores: [0, 100, 200], rawY: [0, 14_307, 18_614], forkAt: [true, false, false], forkRank: [0, 2, 0],
  })
  // Index 9 is clamped to the last branch. There 7 replaces the root's score, while null lets the
  // node's own 150 stand.
  expect(chart(9, [7, null])?.map(({ rawScores }) => rawScores)).toEqual([[0, 100, 200], [0, 50], [7, 150]])
  nodes[1].deleted = true
  // Deleted nodes are not counted, so node 2 moves up from rank 2 to rank 1.
  expect(chart(0)?.map(({ forkRank }) => forkRank)).toEqual([[0, 1, 0], [0, 2]])
  expect(scoreSeriesFromBranches({ branchList: [], nodes, activeBranchIdx: 0 })).toBeNull()
})

/*
 * Builds small trees from lists of parent ids and checks how their branches are listed, extended,
 * left and deleted. Branches are compared as strings of node ids, so `012` is the line from the
 * root through 1 to 2. Adding a step changes the node list in place but returns a new branch list,
 * so the tests pass each result on to the next call.
 */
import { describe, expect, it } from 'vitest'
import { positionAfter, startPosition } from '../position'
import { addStepToTree, deepestLineIds, deleteChildSubtree, listBranches, type Branch } from './branches'
import { buildTreeFromServerMoves } from './build-tree'

/** A tree from the parents of its nodes 1, 2, 3 ...; their steps differ. */
function treeOf(...parents: number[]) {
  const moves = parents.map((pater, i) => ({ step: String(1000 + i), id: i + 1, pater }))
  const nodes = buildTreeFromServerMoves(moves, [], startPosition)
  return { nodes, branchList: listBranches(nodes) }
}

function lines(branchList: Branch[]): string {
  // A branch's id has to equal its place in the list, because selections are made by index.
  expect(branchList.map(({ id }) => id)).toEqual([...branchList.keys()])
  return branchList.map(({ nodeIds }) => nodeIds.join('')).join(' ')
}

it('puts the deepest line first, of equal ones the first child\'s', () => {
  // Node 3 has children 4 and 6, and 5 hangs under 4, so 0345 is the deepest line and moves ahead
  // of 012.
  expect(lines(treeOf(0, 1, 0, 3, 4, 3).branchList)).toBe('0345 012 036')
  expect(lines(treeOf(0, 1, 0, 3).branchList)).toBe('012 034')
  expect(lines(listBranches([], 0))).toBe('0')
})

describe('addStepToTree', () => {
  it('extends a branch, leaves it, and finds a known move in another form', () => {
    const { nodes, branchList } = treeOf(0, 1)
    const add = (list: Branch[], currentBranchIndex: number, currentNodeId: number, step: string) =>
      addStepToTree({ nodes, branchList: list, currentBranchIndex, currentNodeId, step })

    const extended = add(branchList, 0, 2, 'h2e2')
    expect(extended).toMatchObject({ targetNodeId: 3, isNewVariation: false, currentBranchIndex: 0 })
    // Node 1 already leads to 2, so this second child opens branch 014 instead of lengthening
    // 0123.
    const left = add(extended.branchList, 0, 1, 'h9g7')
    expect(left).toMatchObject({ targetNodeId: 4, isNewVariation: true, currentBranchIndex: 1 })
    expect(lines(left.branchList)).toBe('0123 014')
    expect(nodes[4]).toMatchObject({ pater: 1, indexOnBranch: 2, position: positionAfter(nodes[1].position, 'h9g7'), step: 'h9g7' })

    // `1001` is the step that `treeOf` gave node 2. That node is not on the selected branch 014,
    // so the selection jumps to the first branch that holds it.
    const known = add(left.branchList, 1, 1, '1001')
    expect(known).toMatchObject({ targetNodeId: 2, isNewVariation: false, currentBranchIndex: 0 })
    expect(add(known.branchList, 0, 2, '7747').targetNodeId).toBe(3)
    expect(nodes).toHaveLength(5)
    // The list passed in first is still as it was, although `nodes` has grown.
    expect(lines(branchList)).toBe('012')
  })
})

describe('deleteChildSubtree', () => {
  // In the first three cases the branches start as 0123, 014 and 056. Deleting node 4 shortens 014
  // to 01, which runs on to 0123; the two then share a leaf and become one entry.
  it.each([
    // the tree's parents, branch selected, parent and child index, branches after it, the one selected then
    ['keeps the line that was left for the deleted one', [0, 1, 2, 1, 0, 5], 1, 1, 1, '0123 056', 0],
    ['keeps another line selected', [0, 1, 2, 1, 0, 5], 2, 1, 1, '0123 056', 1],
    ['goes on along the first child that is left', [0, 1, 2, 1, 0, 5], 0, 1, 0, '014 056', 0],
    ['leaves the root alone', [0, 1], 0, 0, 0, '0', 0],
  ])('%s', (_, parents, currentBranchIndex, paterId, childIdx, left, selected) => {
    const tree = treeOf(...parents)
    const after = deleteChildSubtree({ ...tree, currentBranchIndex, paterId, childIdx })
    expect(after && [lines(after.branchList), after.currentBranchIndex]).toEqual([left, selected])
  })

  it('refuses a child that is not there', () => {
    const tree = treeOf(0)
    expect(deleteChildSubtree({ ...tree, currentBranchIndex: 0, paterId: 0, childIdx: 1 })).toBeNull()
    expect(deleteChildSubtree({ ...tree, currentBranchIndex: 0, paterId: 9, childIdx: 0 })).toBeNull()
  })
})

it('keeps its footing in the largest record that is read', () => {
  const depth = 20_000
  // A spine of 20,001 nodes with a leaf beside each step, which uses ids up to the limit of
  // 40,000. Written out in full, the branches would pass the cap on listed ids, so listing stops
  // after 200 of them.
  const comb = treeOf(...Array.from({ length: 2 * depth }, (_, i) => (i < depth ? i : i - depth)))
  expect(deepestLineIds(comb.nodes)).toHaveLength(depth + 1)
  expect(comb.branchList.length).toBeLessThan(depth)
  // The leaf beside node 2. Leaves deep on the spine are listed first, so this one is left out,
  // and choosing it has to build its line on demand.
  const unlisted = comb.nodes[1].child[1] ?? 0
  const step = comb.nodes[unlisted].step
  const added = addStepToTree({ ...comb, currentBranchIndex: 0, currentNodeId: 1, step })
  expect(added.branchList[added.currentBranchIndex].nodeIds).toEqual([0, 1, unlisted])
})

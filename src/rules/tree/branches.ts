import { toDigitMove } from '../move-text'
import { positionAfter } from '../position'
import { createTreeNode, liveChildIds, type TreeNode } from './tree-node'

/** A line from the root to a node without continuation. */
export interface Branch {
  id: number
  nodeIds: number[]
}

export interface BranchSelection {
  branchList: Branch[]
  currentBranchIndex: number
}

/** Every branch repeats the line it leaves, so a record full of variations could fill the memory. */
const maxListedIds = 4_000_000

function numbered(lines: number[][]): Branch[] {
  return lines.map((nodeIds, id) => ({ id, nodeIds }))
}

function clampIndex(index: number, list: readonly unknown[]): number {
  return Math.max(0, Math.min(index, list.length - 1))
}

/** The live nodes from one down, parents before children and the first child's line first. */
export function subtreeIds(nodes: readonly TreeNode[], fromId: number): number[] {
  const ids: number[] = []
  const waiting = [fromId]
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    ids.push(id)
    waiting.push(...liveChildIds(nodes, nodes[id]).reverse())
  }
  return ids
}

/** The longest line from a node down; of equal ones the first child's. */
export function deepestLineIds(nodes: readonly TreeNode[], fromId = 0): number[] {
  const depths = new Map<number, number>()
  const next = new Map<number, number>()
  for (const id of subtreeIds(nodes, fromId).reverse()) {
    let depth = 0
    for (const child of liveChildIds(nodes, nodes[id])) {
      const childDepth = depths.get(child) ?? 0
      if (childDepth <= depth) continue
      depth = childDepth
      next.set(id, child)
    }
    depths.set(id, depth + 1)
  }
  const line = [fromId]
  for (let id = next.get(fromId); id !== undefined; id = next.get(id)) line.push(id)
  return line
}

/** All branches, the deepest line first. */
export function listBranches(nodes: readonly TreeNode[], rootId = 0): Branch[] {
  const mainLine = deepestLineIds(nodes, rootId)
  const lines = [mainLine]
  let listedIds = mainLine.length
  const line: number[] = []
  for (const id of subtreeIds(nodes, rootId)) {
    while (line.length && line.at(-1) !== nodes[id].pater) line.pop()
    line.push(id)
    if (id === mainLine.at(-1) || liveChildIds(nodes, nodes[id]).length) continue
    listedIds += line.length
    if (listedIds > maxListedIds) break
    lines.push([...line])
  }
  return numbered(lines)
}

/** The line from the root through a node and on along the first live children. */
export function lineThrough(nodes: readonly TreeNode[], nodeId: number): number[] {
  const line: number[] = []
  for (let id = nodeId; id > 0; id = nodes[id].pater) line.push(id)
  line.push(0)
  line.reverse()
  for (let next = liveChildIds(nodes, nodes[nodeId]); next.length; next = liveChildIds(nodes, nodes[next[0]])) {
    line.push(next[0])
  }
  return line
}

/** Selects the first branch that holds the node. */
export function selectBranchOf(nodes: readonly TreeNode[], branchList: Branch[], nodeId: number): BranchSelection {
  const index = branchList.findIndex(({ nodeIds }) => nodeIds.includes(nodeId))
  if (index >= 0) return { branchList, currentBranchIndex: index }
  const unlisted = { id: branchList.length, nodeIds: lineThrough(nodes, nodeId) }
  return { branchList: [...branchList, unlisted], currentBranchIndex: unlisted.id }
}

export interface AddedStep extends BranchSelection {
  targetNodeId: number
  isNewVariation: boolean
}

/** Plays a move at the current node: goes to the child that it leads to, or makes one. */
export function addStepToTree({ nodes, branchList, currentBranchIndex, currentNodeId, step }: BranchSelection & {
  nodes: TreeNode[]
  currentNodeId: number
  step: string
}): AddedStep {
  const parent = nodes[currentNodeId]
  const branchIndex = clampIndex(currentBranchIndex, branchList)
  const line = branchList[branchIndex]?.nodeIds ?? []
  const known = liveChildIds(nodes, parent).find((id) => toDigitMove(nodes[id].step) === toDigitMove(step))
  if (known !== undefined) {
    const selection = line.includes(known)
      ? { branchList: [...branchList], currentBranchIndex: branchIndex }
      : selectBranchOf(nodes, [...branchList], known)
    return { ...selection, targetNodeId: known, isNewVariation: false }
  }

  const id = nodes.length
  nodes.push(createTreeNode({
    id, pater: currentNodeId, step, position: positionAfter(parent.position, toDigitMove(step)), indexOnBranch: parent.indexOnBranch + 1,
  }))
  parent.child.push(id)
  const added = { targetNodeId: id, isNewVariation: liveChildIds(nodes, parent).length > 1 }
  const position = line.indexOf(currentNodeId)
  if (position < 0) return { ...added, branchList: [...branchList], currentBranchIndex: branchIndex }
  const nodeIds = [...line.slice(0, position + 1), id]
  if (added.isNewVariation) {
    const variation = { id: branchList.length, nodeIds }
    return { ...added, branchList: [...branchList, variation], currentBranchIndex: variation.id }
  }
  const extended = branchList.map((branch, i) => (i === branchIndex ? { id: branch.id, nodeIds } : branch))
  return { ...added, branchList: extended, currentBranchIndex: branchIndex }
}

/** Flags a child and all below it; the selected branch becomes what is left of it. */
export function deleteChildSubtree({ nodes, paterId, childIdx, branchList, currentBranchIndex }: BranchSelection & {
  nodes: readonly TreeNode[]
  paterId: number
  childIdx: number
}): BranchSelection | null {
  const childId = liveChildIds(nodes, nodes[paterId])[childIdx]
  if (childId === undefined) return null
  for (const id of subtreeIds(nodes, childId)) nodes[id].deleted = true

  const remaining = lineThrough(nodes, paterId)
  const lines: number[][] = []
  const lineOfLeaf = new Map<number | undefined, number>()
  const becameLine = branchList.map(({ nodeIds }) => {
    const line = nodeIds.includes(childId) ? remaining : nodeIds
    const leaf = line.at(-1)
    const index = lineOfLeaf.get(leaf) ?? lines.push(line) - 1
    lineOfLeaf.set(leaf, index)
    return index
  })
  return { branchList: numbered(lines), currentBranchIndex: becameLine[clampIndex(currentBranchIndex, branchList)] }
}

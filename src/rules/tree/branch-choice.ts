import { toDigitMove } from '../move-text'
import { stepToChinese } from '../notation'
import { liveChildIds, type TreeNode } from './tree-node'

/** One of the continuations at a fork. */
export interface BranchChoice {
  childIdx: number
  moveCn: string
  step: string
}

/** [] where there is nothing to choose. */
export function branchChoices(nodes: readonly TreeNode[], node: TreeNode): BranchChoice[] {
  const children = liveChildIds(nodes, node)
  if (children.length < 2) return []
  return children.map((id, childIdx) => {
    const { step } = nodes[id]
    return { childIdx, moveCn: stepToChinese(node.position.board, step) || step, step: toDigitMove(step) }
  })
}

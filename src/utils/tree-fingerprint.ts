import { toDigitMove } from '@/rules/move-text'
import { formatPosition, type Position } from '@/rules/position'
import type { TreeNode } from '@/rules/tree/tree-node'

/** Ties a cached review to one move tree: other moves, or another order, give another text. */
export function treeFingerprint(start: Position, nodes: readonly (TreeNode | null | undefined)[]): string {
  const slots = nodes.map((node, index) => {
    if (!node) return [index, null]
    const move = toDigitMove(node.step) || node.step.trim().toLowerCase()
    return [index, node.id, node.pater, move, node.indexOnBranch, node.deleted ? 1 : 0, node.child]
  })
  return JSON.stringify([formatPosition(start), slots])
}

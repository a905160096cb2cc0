import { boardPartOf } from '@/rules/fen'
import { toDigitMove } from '@/rules/move-text'
import type { TreeNode } from '@/rules/tree/tree-node'

/** A position without its counters: board part and side to move. */
export function fenCacheKey(positionText: string): string {
  const side = positionText.trim().split(/\s+/)[1]?.toLowerCase() === 'b' ? 'b' : 'w'
  return `${boardPartOf(positionText)} ${side}`
}

/** Ties a cached review to one move tree: other moves, or another order, give another text. */
export function treeFingerprint(rootText: string, nodes: readonly (TreeNode | null | undefined)[]): string {
  const slots = nodes.map((node, index) => {
    if (!node) return [index, null]
    const move = toDigitMove(node.step) || node.step.trim().toLowerCase()
    return [index, node.id, node.pater, move, node.indexOnBranch, node.deleted ? 1 : 0, node.child]
  })
  return JSON.stringify([fenCacheKey(rootText), slots])
}

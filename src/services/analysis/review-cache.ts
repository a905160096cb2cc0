/*
 * Writes a tree's scores, tips, deepest lines and book marks to the device under a chessid, and
 * fills them back into a tree with the same fingerprint. What is read back counts as unknown data:
 * values are checked or replaced by a default before a node gets them. They are stored as pairs of
 * node id and value, and restoring uses the id as an index into getNodes(), so ids must equal
 * array positions.
 */
import { isPlainObject, record, textOf } from '@/core/json'
import { isMoveToken } from '@/rules/analysis/analysis-reply'
import type { EngineLine } from '@/rules/analysis/node-details'
import type { MoveTreeController } from '@/rules/tree/move-tree-controller'
import type { TreeNode } from '@/rules/tree/tree-node'
import { numberOr } from '@/rules/value'
import { dropAnalyseCache, keepAnalyseCache, readAnalyseCache } from '@/utils/kept/analyse-cache'
import { treeFingerprint } from '@/utils/tree-fingerprint'

type OfNode<T> = [id: number, value: T][]

/** What engines have said about the positions of a record, as the device keeps it. */
interface ReviewCacheRecord {
  version: 2
  fingerprint: string
  nodeScores: OfNode<number>
  nodeTips: OfNode<string[]>
  /** The deepest line of each. */
  nodeCd0: OfNode<EngineLine>
  /** Positions of the opening book. */
  kjkNodeIds: number[]
  /**
   * Set anew at each save, so the age counts from the last save, not from the first.
   */
  savedAt: number
}

/**
 * 30 days in milliseconds; a review of exactly that age is still taken.
 */
const longestMs = 30 * 86_400_000

function fingerprintOf(tree: MoveTreeController): string {
  const { start, nodes } = tree.exportSource()
  return treeFingerprint(start, nodes)
}

export function keepReview(chessid: number, tree: MoveTreeController, now: number): void {
  const nodes = tree.getNodes().filter((node) => !node.deleted)
  // Leaves out nodes whose value is null or undefined; a score of 0 still gets its pair.
  const ofNodes = <T>(find: (node: TreeNode) => T | null | undefined): OfNode<T> =>
    nodes.flatMap((node): OfNode<T> => {
      const value = find(node)
      return value === null || value === undefined ? [] : [[node.id, value]]
    })
  const review: ReviewCacheRecord = {
    version: 2,
    fingerprint: fingerprintOf(tree),
    nodeScores: ofNodes(({ score }) => score),
    nodeTips: ofNodes(({ tipsStep }) => (tipsStep.length ? tipsStep : null)),
    nodeCd0: ofNodes(({ computerDetail: [deepest] }) => (deepest?.steps.length ? deepest : null)),
    kjkNodeIds: nodes.flatMap(({ id, isKjk }) => (isKjk ? [id] : [])),
    savedAt: now,
  }
  keepAnalyseCache(chessid, review)
}

/** Takes what is known of the same moves; nothing that a node has already is written over. */
export function restoreReview(chessid: number, tree: MoveTreeController, now: number): void {
  const kept = record<ReviewCacheRecord>(readAnalyseCache(chessid))
  const isOld = typeof kept.savedAt === 'number' && now - kept.savedAt > longestMs
  // One mismatch is enough to drop the entry, so old values can't land on nodes that stand for
  // other moves.
  if (kept.version !== 2 || isOld || kept.fingerprint !== fingerprintOf(tree)) return dropAnalyseCache(chessid)

  const nodeOf = (id: unknown): TreeNode | null => {
    // An id that is no number becomes -1, which finds no node, so its pair is skipped.
    const node = tree.getNodes()[numberOr(id, -1)]
    return node && !node.deleted ? node : null
  }
  const each = (pairs: unknown, take: (node: TreeNode, value: unknown) => void): void => {
    for (const pair of Array.isArray(pairs) ? pairs : []) {
      const node = Array.isArray(pair) ? nodeOf(pair[0]) : null
      if (node) take(node, pair[1])
    }
  }
  // A score of 0 counts as known and stays.
  each(kept.nodeScores, (node, score) => void (node.score ??= numberOr(score, null)))
  each(kept.nodeTips, (node, tips) => {
    if (!node.tipsStep.length) node.tipsStep = movesOf(tips)
  })
  each(kept.nodeCd0, (node, line) => {
    if (!node.computerDetail.length && isPlainObject(line)) node.computerDetail = linesOf(line)
  })
  for (const id of Array.isArray(kept.kjkNodeIds) ? kept.kjkNodeIds : []) {
    const node = nodeOf(id)
    if (node) node.isKjk = true
  }
}

function movesOf(value: unknown): string[] {
  return Array.isArray(value) ? value.filter(isMoveToken) : []
}

function linesOf(line: Record<string, unknown>): EngineLine[] {
  const steps = movesOf(line.steps)
  // A line without one valid move is dropped whole, which leaves computerDetail empty.
  if (!steps.length) return []
  const { depth, score, scoreDisplay, lineStr } = line
  return [{ depth: numberOr(depth, 0), score: numberOr(score, null), scoreDisplay: textOf(scoreDisplay), steps, lineStr: textOf(lineStr) }]
}

import { buildReviewReport } from '@/rules/analysis/review-report'
import { boardPartOf, sideOfPosition } from '@/rules/fen'
import { buildLinearTree } from '@/rules/tree/build-tree'
import { buildPathFens } from '@/rules/tree/path-fens'
import type { Look } from '../engine/evaluations'

interface ScoredGame {
  /** Board part and side letter. */
  start: string
  moves: readonly string[]
  /** By the plies played before. */
  looks: readonly (Look | null)[]
}

const missedMateCosts = 20

export function mateScore(missed: number): number {
  return Math.max(0, 100 - missedMateCosts * missed)
}

/** How well a game was played, with the position after each ply. */
export function reportGame({ start, moves, looks }: ScoredGame): ReturnType<typeof buildReviewReport> & { fens: string[] } {
  const path = [...moves.keys(), moves.length]
  const { nodes } = buildLinearTree(moves, boardPartOf(start), path.map((ply) => looks[ply]?.score))
  for (const node of nodes) node.tipsStep = [looks[node.id]?.best ?? '']
  const fens = buildPathFens(nodes, path, start)
  return { ...buildReviewReport({ nodes, mainBranchIds: path, stepFens: fens, offSign: sideOfPosition(start) === 'black' ? 1 : 0 }), fens }
}

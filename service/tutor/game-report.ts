/*
 * Turns a game and what an engine said about its positions into a review report for both sides; a
 * position without a look goes in without a score.
 */
import { buildReviewReport } from '@/rules/analysis/review-report'
import type { Position } from '@/rules/position'
import { buildLinearTree } from '@/rules/tree/build-tree'
import type { Look } from '../engine/evaluations'

interface ScoredGame {
  start: Position
  moves: readonly string[]
  /** By the plies played before. */
  looks: readonly (Look | null)[]
}

const missedMateCosts = 20

/**
 * Two missed mates leave 100 - 40 = 60; from five on it stays at 0.
 */
export function mateScore(missed: number): number {
  return Math.max(0, 100 - missedMateCosts * missed)
}

/** How well a game was played, with its positions. */
export function reportGame({ start, moves, looks }: ScoredGame): ReturnType<typeof buildReviewReport> & { positions: Position[] } {
  const line = buildLinearTree(moves, start, looks.map((look) => look?.score))
  // Node ids serve as plies here.
  for (const node of line) node.tipsStep = [looks[node.id]?.best ?? '']
  return { ...buildReviewReport(line), positions: line.map(({ position }) => position) }
}

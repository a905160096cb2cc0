import type { Side } from '../board'

type Score = number | null | undefined

/** Squashes a score for bars and charts: 50 gives 10000, and every five times as much another 10000. */
export function logScaleScore(score: Score): number {
  const value = Number(score) || 0
  const size = Math.abs(value)
  return size <= 10 ? 0 : Math.sign(value) * Math.round((10_000 * Math.log(size / 10)) / Math.log(5))
}

/** The other way; what was squashed to 0 stays 0. */
export function unsquashScore(squashed: Score): number {
  const value = Number(squashed) || 0
  return Math.sign(value) * Math.round(10 * 5 ** (Math.abs(value) / 10_000))
}

/** The first two plies are move 1; the start position is 0. */
export function plyToMoveNumber(ply: number): number {
  return Math.max(0, Math.ceil(Math.trunc(ply) / 2)) || 0
}

const verdicts: [upTo: number, verdict: string][] = [
  [100, '略优'], [300, '优'], [600, '大优'], [29_000, '胜势'], [29_999, '杀棋'], [Infinity, '胜'],
]

export function scoreVerdictText(score: Score): string {
  const value = Number(score) || 0
  if (value === 0) return '均势'
  const verdict = verdicts.find(([upTo]) => Math.abs(value) <= upTo)?.[1]
  return (value > 0 ? '红' : '黑') + verdict
}

/** Above 29000 the score tells the way to mate, in plies from 30000 down. */
export const isMateScore = (score: Score): boolean => Math.abs(Number(score ?? 0)) > 29_000

/** What a position is worth after its best move: a mate is a ply nearer. */
export const scoreAfterBest = (score: number): number => (isMateScore(score) && Math.abs(score) < 30_000 ? score + Math.sign(score) : score)

/** A mate is told by its moves. */
export function scoreValueText(score: Score): string {
  const size = Math.abs(Number(score ?? 0))
  if (!Number.isFinite(size)) return '0'
  if (size === 30_000) return '绝杀'
  return isMateScore(size) ? `${Math.floor((30_001 - size) / 2)}步杀` : String(size)
}

/** The engine counts for the side that moved first; scores are kept as red sees them. */
export function orientScore(score: number, first: Side): number {
  return first === 'black' && score !== 0 ? -score : score
}

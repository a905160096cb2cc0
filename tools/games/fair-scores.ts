import { formatPosition, positionAfter } from '@/rules/position'
import { readPosition } from '../../service/engine/position'
import type { Line } from '../../service/engine/search'
import type { PlayedGame } from './play-game'

/** Scores beyond say who wins, not by how much. */
const decided = 600
const mate = 29_000
/** The liking fades as the board empties. */
const span = 15
const spans = 10
const spanOf = (ply: number): number => Math.min(Math.floor(ply / span), spans - 1)

/**
 * Answers how to make up for the haste in which an engine has scored a game. It overrates the side to move: how much shows where
 * its own move was played, for nothing was lost there. And it errs now and then: what neither the position before nor the one after
 * confirms counts half.
 */
export function fairScores(played: Iterable<Pick<PlayedGame, 'moves' | 'scores' | 'best'>>): (scores: readonly number[]) => number[] {
  const seen = Array.from({ length: spans }, (): number[] => [])
  for (const { moves, scores, best } of played) {
    moves.forEach((move, ply) => {
      const [before, after] = [scores[ply] ?? 0, scores[ply + 1] ?? 0]
      if (move === best[ply] && Math.abs(before) <= decided) seen[spanOf(ply)]?.push(ply % 2 === 0 ? before - after : after - before)
    })
  }
  const liking = seen.map((differences) => median(differences) / 2)
  return (scores) => {
    const level = scores.map((score, ply) => {
      const surplus = liking[spanOf(ply)] ?? 0
      return Math.abs(score) >= mate ? score : Math.round(ply % 2 === 0 ? score - surplus : score + surplus)
    })
    const isProven = (score: number, ply: number): boolean => Math.abs(score) >= mate || ply === 0 || ply === scores.length - 1
    return level.map((score, ply) => (isProven(score, ply) ? score : Math.round((score + median(level.slice(ply - 1, ply + 2))) / 2)))
  }
}

/** The same liking in deep thoughts: it shows where the best move leads to another position that was thought about. */
export function fairLines(thought: ReadonlyMap<string, { lines: readonly Line[] }>): (line: Line) => Line {
  const surplus = median([...thought].flatMap(([position, { lines }]) => {
    const best = lines.at(-1)
    const answer = best && thought.get(formatPosition(positionAfter(readPosition(position), best.moves[0] ?? '')))?.lines.at(-1)
    return answer ? [(best.score + answer.score) / 2] : []
  }))
  return (line) => (Math.abs(line.score) >= mate ? line : { ...line, score: Math.round(line.score - surplus) })
}

function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0
}

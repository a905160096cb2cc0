import type { PlayedGame } from './play-game'
import type { GameScores } from './score-game'

/** Scores beyond say who wins, not by how much. */
const decided = 600
const mate = 29_000
/** It fades as the board empties. */
const span = 15
const spans = 10
const spanOf = (ply: number): number => Math.min(Math.floor(ply / span), spans - 1)

/**
 * An engine that looks briefly overrates the side to move. How much shows where its own move was played: nothing was lost, and
 * still the other side likes what it sees. Answers how to take that off the scores of a game.
 */
export function withoutOptimism(
  played: ReadonlyMap<number, PlayedGame>, scored: ReadonlyMap<number, GameScores>,
): (scores: readonly number[]) => number[] {
  const seen = Array.from({ length: spans }, (): number[] => [])
  for (const [index, { scores, best }] of scored) {
    played.get(index)?.moves.forEach((move, ply) => {
      const [before, after] = [scores[ply] ?? 0, scores[ply + 1] ?? 0]
      if (move === best[ply] && Math.abs(before) <= decided) seen[spanOf(ply)]?.push(ply % 2 === 0 ? before - after : after - before)
    })
  }
  const surplus = seen.map((differences) => median(differences) / 2)
  return (scores) => scores.map((score, ply) => {
    const own = surplus[spanOf(ply)] ?? 0
    return Math.abs(score) >= mate ? score : Math.round(ply % 2 === 0 ? score - own : score + own)
  })
}

function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0
}

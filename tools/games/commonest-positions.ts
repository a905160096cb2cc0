/*
 * Replays the beginning of each game, counts positions under their formatted text, and returns the
 * most frequent first.
 */
import { formatPosition, positionAfter, startPosition, type Position } from '@/rules/position'

/** Later hardly any position comes twice. */
const openingPlies = 24

/** The positions that most games went through. */
export function commonestPositions(games: Iterable<{ moves: readonly string[] }>, count: number): Position[] {
  const times = new Map<string, { position: Position; games: number }>()
  for (const { moves } of games) {
    // Both ends count: a game of 3 moves gives 4 positions, the start among them.
    for (let plies = 0; plies <= Math.min(openingPlies, moves.length); plies++) {
      const position = moves.slice(0, plies).reduce(positionAfter, startPosition)
      // The text is the key because a Map compares objects by identity.
      const known = times.get(formatPosition(position)) ?? { position, games: 0 }
      known.games += 1
      times.set(formatPosition(position), known)
    }
  }
  // The sort is stable, so equal counts stay in the order first met.
  return [...times.values()].sort((a, b) => b.games - a.games).slice(0, count).map(({ position }) => position)
}

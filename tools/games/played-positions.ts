import { formatPosition, positionAfter, startPosition, type Position } from '@/rules/position'

/** A position that games went through, and how often each move was played there. */
export interface PlayedPosition {
  position: Position
  games: number
  moves: Map<string, number>
}

/** Later hardly any position comes twice. */
const openingPlies = 40

/** The positions that most games went through come first. */
export function playedPositions(games: Iterable<{ moves: readonly string[] }>): PlayedPosition[] {
  const found = new Map<string, PlayedPosition>()
  for (const { moves } of games) {
    let position = startPosition
    for (const move of moves.slice(0, openingPlies)) {
      const key = formatPosition(position)
      const place = found.get(key) ?? { position, games: 0, moves: new Map<string, number>() }
      place.games += 1
      place.moves.set(move, (place.moves.get(move) ?? 0) + 1)
      found.set(key, place)
      position = positionAfter(position, move)
    }
  }
  return [...found.values()].sort((a, b) => b.games - a.games)
}

import { startBoardFen } from '../../src/rules/fen'
import { positionAfter } from '../../service/engine/game-moves'
import { positionText, type Position } from '../../service/engine/position'

const fen = `${startBoardFen} w`
/** Later hardly any position comes twice. */
const openingPlies = 24

/** The positions that most games went through. */
export function commonestPositions(games: Iterable<{ moves: readonly string[] }>, count: number): Position[] {
  const times = new Map<string, { position: Position; games: number }>()
  for (const { moves } of games) {
    for (let plies = 0; plies <= Math.min(openingPlies, moves.length); plies++) {
      const position = positionAfter(fen, moves.slice(0, plies))
      const known = times.get(positionText(position)) ?? { position, games: 0 }
      known.games += 1
      times.set(positionText(position), known)
    }
  }
  return [...times.values()].sort((a, b) => b.games - a.games).slice(0, count).map(({ position: { board, side } }) => ({ board, side, quietPlies: 0 }))
}

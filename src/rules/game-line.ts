import { mayPlay } from './legality'
import { normalizeIccsMove, parseMoveCoords, toDigitMove, type MoveInput } from './move-text'
import { pieceTaken } from './play-move'
import { formatPosition, positionAfter, type Position } from './position'

export function pliesSinceCapture(start: Position, moves: readonly string[]): number {
  let position = start
  let count = 0
  for (const move of moves) {
    count = pieceTaken(position.board, move) ? 0 : count + 1
    position = positionAfter(position, move)
  }
  return count
}

/** The full position text that the engine reads, from a capture flag for every ply played. */
export function fenWithClocks(position: Position, captures: readonly boolean[]): string {
  const quiet = captures.length - 1 - captures.lastIndexOf(true)
  return `${formatPosition(position)} - - ${quiet} ${Math.round(captures.length / 2)}`
}

/** The moves of a game in coordinates, up to the first that can't be played. */
export function legalPrefix(start: Position, moves: readonly MoveInput[]): string[] {
  const legal: string[] = []
  let position = start
  for (const move of moves.map(normalizeIccsMove)) {
    const points = parseMoveCoords(move)
    if (!points || !mayPlay(position, points)) break
    position = positionAfter(position, points)
    legal.push(move)
  }
  return legal
}

export function toStep4List(moves: readonly MoveInput[]): string[] {
  return moves.map(toDigitMove)
}

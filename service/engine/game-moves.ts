import { formatIccsMove, parseMoveCoords } from '@/rules/move-text'
import { mayPlay } from '@/rules/legality'
import { countQuietPlies } from '@/rules/natural-limit'
import { positionAfter, type Position } from '@/rules/position'
import type { SearchedPosition } from './position'

/** The longest game that is followed. */
export const mostPlies = 2000

/** The moves of a game, read and written anew in coordinates; null unless each is legal. */
export function readGameMoves(start: Position, moves: unknown): string[] | null {
  if (!Array.isArray(moves) || moves.length > mostPlies) return null
  let position = start
  const read: string[] = []
  for (const text of moves) {
    const move = typeof text === 'string' ? parseMoveCoords(text) : null
    if (!move || !mayPlay(position, move)) return null
    position = positionAfter(position, move)
    read.push(formatIccsMove(move.from, move.to))
  }
  return read
}

export function isSameLine(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((move, ply) => move === other[ply])
}

/** Three cycles of the shortest repetition. */
const rememberedPlies = 12

/** Where a game stands, for an engine. */
export function positionInGame(start: Position, moves: readonly string[]): SearchedPosition {
  const recent = moves.slice(-rememberedPlies)
  const before = moves.slice(0, moves.length - recent.length).reduce(positionAfter, start)
  return { ...recent.reduce(positionAfter, before), quietPlies: countQuietPlies(start, moves), past: { start: before, moves: recent } }
}

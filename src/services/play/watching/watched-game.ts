import { textOf } from '@/core/json'
import type { MovePush, PlayData } from '@/core/protocol/room'
import { mayPlay } from '@/rules/legality'
import { formatIccsMove, parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { parseStart, positionAfter, type Position } from '@/rules/position'
import { readWireMove } from '@/rules/wire-move'

/** A game that somebody looks back in while it goes on. */
export interface WatchedGame {
  /** The first position, and the one after each move. */
  positions: readonly [Position, ...Position[]]
  moves: readonly MovePoints[]
}

export function readWatchedGame({ initMap, moves }: Partial<Pick<PlayData, 'initMap' | 'moves'>>): WatchedGame {
  let game: WatchedGame = { positions: [parseStart(initMap)], moves: [] }
  for (const step of textOf(moves).match(/.{4}/g) ?? []) {
    const move = parseMoveCoords(step)
    if (!move) break
    game = withMove(game, move)
  }
  return game
}

/** The game with the move that was just played; itself for one that it knows, null when there are others between. */
export function withPlayedMove(game: WatchedGame, { movesIndex, move_chess_data }: MovePush): WatchedGame | null {
  const move = readWireMove(move_chess_data)
  const { positions, moves } = game
  if (!move) return null
  if (movesIndex === moves.length && isSameMove(moves.at(-1), move)) return game
  return movesIndex === moves.length + 1 && mayPlay(positions[moves.length], move) ? withMove(game, move) : null
}

function withMove({ positions, moves }: WatchedGame, move: MovePoints): WatchedGame {
  return { positions: [...positions, positionAfter(positions[moves.length], move)], moves: [...moves, move] }
}

export function isSameMove(one: MovePoints | undefined, other: MovePoints): boolean {
  return one !== undefined && formatIccsMove(one.from, one.to) === formatIccsMove(other.from, other.to)
}

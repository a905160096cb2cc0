import { textOf } from '@/core/json'
import type { MovePush, PlayData } from '@/core/protocol/room'
import { boardPartOf, parseFenBoard, startBoardFen } from '@/rules/fen'
import { isLegalMove } from '@/rules/legality'
import { formatIccsMove, parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { applyMoveToFen } from '@/rules/play-move'
import { readWireMove } from '@/rules/wire-move'

/** A game that somebody looks back in while it goes on. */
export interface WatchedGame {
  /** Board parts: the first position, and the one after each move. */
  positions: readonly string[]
  moves: readonly MovePoints[]
}

export function readWatchedGame({ initMap, moves }: Partial<Pick<PlayData, 'initMap' | 'moves'>>): WatchedGame {
  let game: WatchedGame = { positions: [boardPartOf(initMap) || startBoardFen], moves: [] }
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
  const board = parseFenBoard(positions.at(-1))
  return movesIndex === moves.length + 1 && isLegalMove(board, move.from, move.to) ? withMove(game, move) : null
}

function withMove({ positions, moves }: WatchedGame, move: MovePoints): WatchedGame {
  const text = formatIccsMove(move.from, move.to)
  return { positions: [...positions, applyMoveToFen(positions.at(-1) ?? '', text)], moves: [...moves, move] }
}

export function isSameMove(one: MovePoints | undefined, other: MovePoints): boolean {
  return one !== undefined && formatIccsMove(one.from, one.to) === formatIccsMove(other.from, other.to)
}

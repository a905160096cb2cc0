import { voteTypes, type AskType, type Pair, type RoomTimeRule } from '@/core/protocol/room'
import { sideAfter } from '@/rules/board'
import { formatIccsMove, type MovePoints } from '@/rules/move-text'
import { formatPosition, parsePosition, positionAfter, sideToMove, type Position } from '@/rules/position'
import type { Look } from '../engine/evaluations'
import { chairOfSide, type Chair } from './chair'
import { pressClock, restartMove, type GameClock, type Turn } from './game-clock'

/** A game between two chairs of a room. Positions are texts with their side letter, moves are coordinates. */
export interface Game {
  start: string
  position: string
  moves: string[]
  clock: GameClock
  /** How often each may still ask. */
  asksLeft: Record<AskType, Pair<number>>
  /** A request that waits for the other's answer. */
  asked?: { type: AskType; by: Chair; at: number }
  /** By the plies played before. */
  looks: (Look | null)[]
  /** Who has asked for its record. */
  promisedTo?: number[]
}

const asksEach = 3

export function newGame(start: string, { gametime }: RoomTimeRule, now: number): Game {
  const left = gametime * 1000
  return {
    start, position: start, moves: [], clock: { left: [left, left], since: now },
    asksLeft: { [voteTypes.takeBack]: [asksEach, asksEach], [voteTypes.draw]: [asksEach, asksEach] }, looks: [],
  }
}

export function turnOf({ start, moves }: Game): Turn {
  const first = sideToMove(start)
  const [more, fewer] = [Math.ceil(moves.length / 2), Math.floor(moves.length / 2)]
  return { mover: chairOfSide(sideAfter(first, moves.length)), made: first === 'red' ? [more, fewer] : [fewer, more] }
}

/** The game after a legal move in its position. */
export function withMove(game: Game, rule: RoomTimeRule, position: Position, move: MovePoints, now: number): Game {
  return {
    ...game,
    moves: [...game.moves, formatIccsMove(move.from, move.to)],
    position: formatPosition(positionAfter(position, move)),
    clock: pressClock(rule, game.clock, turnOf(game).mover, now),
  }
}

/** Back to the position before the last move of that player. Game times stay, the step time starts anew. */
export function withoutLastMoveOf(game: Game, chair: Chair, now: number): Game {
  const { mover } = turnOf(game)
  const moves = game.moves.slice(0, mover === chair ? -2 : -1)
  return {
    ...game, moves, position: formatPosition(moves.reduce(positionAfter, parsePosition(game.start))), clock: restartMove(game.clock, mover, now),
    looks: game.looks.slice(0, moves.length + 1),
  }
}

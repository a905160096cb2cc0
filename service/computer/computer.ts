/*
 * Takes a request for the computer's move through up to three stages. With a known game, `ask`
 * first lets the referee compare the app's moves with the stored ones, which may end the game or
 * call for a resync; without one it goes straight to the search. `think` then starts `play`
 * without waiting for it, so the reply doesn't depend on how long the search takes. `play` finds
 * the move, has the referee add it to the game and hands it to `answer`, which pushes it to the
 * connection that asked.
 */
import type { BestMoveReply, BestMoveRequest, RefereeBlock } from '@/core/protocol/engine'
import { pushBestMoveData } from '@/core/protocol/routes'
import { legalMoves } from '@/rules/legality'
import { parsePosition } from '@/rules/position'
import type { Core } from '../core/core'
import { chooseMove } from '../engine/choice'
import { noteFailure, type EnginePool } from '../engine/engine-pool'
import { positionInGame, readGameMoves } from '../engine/game-moves'
import { strengthFor, strengthOfLevel } from '../engine/levels'
import { endWord } from '../engine/position'
import type { Orders } from '../orders/orders'
import type { Asked } from '../wire/input'
import type { Call } from '../wire/registry'
import { movesWithout, readBestMove, type BestMoveTask } from './best-move-task'
import { isAnswered, resync, stateOf, type Referee, type RefereedGame } from './referee'

interface Parts {
  engines: EnginePool
  orders: Orders
  referee: Referee
}

/** Plays the computer's side: the request is acknowledged, the move follows as a push. */
export class Computer {
  private readonly core: Core
  private readonly parts: Parts
  /** What each game, or each socket without one, waits for: a newer request takes its place. */
  private readonly thinking = new Map<unknown, AbortController>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  ask(call: Call, body: Asked<BestMoveRequest>): BestMoveReply {
    const task = readBestMove(body)
    if (!task.gid) {
      this.think(call, task)
      return null
    }
    const { referee } = this.parts
    const game = referee.find(call.uid, task.gid)
    if (!game) {
      this.think(call, task)
      return { referee: { state: 'off' } }
    }
    const start = parsePosition(game.fen)
    const moves = readGameMoves(start, body.mmMoves)
    // The same question again: with two stored moves and a request that has only the first, the
    // second is pushed once more with its stored score, and no search runs.
    if (moves && isAnswered(game, moves)) {
      this.answer(call, task, game.moves.at(-1) ?? '', game.score, stateOf(game, moves.length))
      return { referee: referee.repeat(game, moves) }
    }
    if (game.over) return { referee: stateOf(game) }
    const position = moves && positionInGame(start, moves)
    // This has to come before `follow`, which overwrites the stored moves: unreadable moves or a
    // wrong side to move leave the game as it was.
    if (!moves || position?.side !== game.computer) return { referee: { state: 'resync', ...resync(game) } }
    const followed = referee.follow(game, moves)
    if (!followed.game.over) {
      const only = referee.judgeOf(game).withoutLoss(moves, movesWithout(position, body.changeMove))
      // Passes on the game that `follow` returned, as `reply` drops a move whose game no longer
      // matches the stored line.
      this.think(call, { ...task, position, ply: moves.length, only }, followed.game)
    }
    return { referee: followed.block }
  }

  private think(call: Call, task: BestMoveTask, game?: RefereedGame): void {
    const key = game?.gid ?? call.connection
    this.thinking.get(key)?.abort()
    const control = new AbortController()
    this.thinking.set(key, control)
    this.play(call, task, control.signal, game)
      .catch(noteFailure)
      .finally(() => {
        // An aborted search may settle after its successor has registered under the same key;
        // without the comparison it would remove the newer controller.
        if (this.thinking.get(key) === control) this.thinking.delete(key)
      })
  }

  private async play(call: Call, task: BestMoveTask, signal: AbortSignal, game?: RefereedGame): Promise<void> {
    const { engines, orders, referee } = this.parts
    const { position, ply, only, level } = task
    const sign = position.side === 'red' ? 1 : -1
    if (legalMoves(position).length === 0) return this.answer(call, task, endWord(position), -30_000 * sign)

    const strength = strengthFor(level, orders.membership(call.uid).ai)
    // `level` is an index, so index 0 is compared with the strength of level 1. `discount` stores
    // the whole game, which is right here because nothing has been awaited since `follow`.
    const asked = game && strength !== strengthOfLevel(game.level + 1) ? referee.discount(game) : game
    const choice = await chooseMove({
      position, strength, ply, only, random: this.core.random, search: (search) => engines.run(search, { urgency: 'move', owner: call.uid, signal }),
    })
    const move = choice?.moves[0]
    if (!choice || !move) return
    // From the side to move to red's view: 120 for black becomes -120.
    const score = choice.score * sign
    // Undefined without a game, null when the game has changed during the search; only null holds
    // the move back.
    const played = asked && referee.reply(asked, move, score)
    if (played === null) return
    this.answer(call, task, move, score, played && stateOf(played, ply))
  }

  private answer({ uid, connection }: Call, { ply, params }: BestMoveTask, move: string, score: number, referee?: RefereeBlock): void {
    this.core.connections.push(uid, pushBestMoveData, { move, score, movesIndex: ply, params, ...(referee && { referee }) }, connection)
  }
}

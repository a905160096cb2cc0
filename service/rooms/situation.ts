import { atomically, type Core } from '../core/core'
import { noteFailure } from '../engine/engine-pool'
import { efforts, scoreOf, type Evaluations } from '../engine/evaluations'
import { isSameLine, positionAfter } from '../engine/game-moves'
import { legalMoves } from '../engine/position'
import type { Game } from './game'
import { playedIn } from './games'
import type { Room } from './room'
import type { Rooms } from './rooms'

interface Parts {
  evaluations: Evaluations
  rooms: Rooms
}

interface Search {
  moves: readonly string[]
  control: AbortController
}

/** Has an engine look at the newest position of each game, when nobody else needs one. */
export class Situation {
  private readonly core: Core
  private readonly parts: Parts
  private readonly searches = new Map<number, Search>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    parts.rooms.onChange((room) => this.follow(room))
  }

  private follow(room: Room): void {
    const game = playedIn(room)?.game
    const running = this.searches.get(room.id)
    if (running && game && isSameLine(running.moves, game.moves)) return
    running?.control.abort()
    this.searches.delete(room.id)
    if (!game || game.looks[game.moves.length]) return
    const search = { moves: game.moves, control: new AbortController() }
    this.searches.set(room.id, search)
    this.look(room.id, game, search.control.signal)
      .catch(noteFailure)
      .finally(() => {
        if (this.searches.get(room.id) === search) this.searches.delete(room.id)
      })
  }

  private async look(id: number, { start, moves }: Game, signal: AbortSignal): Promise<void> {
    const position = positionAfter(start, moves)
    if (legalMoves(position).length === 0) return
    // Nobody waits for it: each room counts as one who asks.
    const evaluation = await this.parts.evaluations.find(position, efforts.sketch, { owner: -id, signal })
    if (!evaluation || signal.aborted) return
    const score = position.side === 'red' ? scoreOf(evaluation) : -scoreOf(evaluation)
    const best = evaluation.lines.at(-1)?.moves[0] ?? ''
    atomically(this.core, () => this.note(id, moves, { score, best }))
  }

  private note(id: number, moves: readonly string[], look: { score: number; best: string }): void {
    const { rooms } = this.parts
    const played = playedIn(rooms.get(id))
    if (!played || !isSameLine(played.game.moves.slice(0, moves.length), moves)) return
    const { room, game } = played
    const looks = Array.from({ length: Math.max(game.looks.length, moves.length + 1) }, (_, ply) => game.looks[ply] ?? null)
    looks[moves.length] = look
    rooms.save({ ...room, game: { ...game, looks } })
    rooms.tell(room, 'onMsg_analyseData', { movesIndex: moves.length, score: look.score })
  }
}

import { hasLegalMove } from '@/rules/legality'
import { parsePosition } from '@/rules/position'
import { atomically, type Core } from '../core/core'
import { noteFailure } from '../engine/engine-pool'
import { efforts, scoreOf, type Evaluations, type Look } from '../engine/evaluations'
import { isSameLine, positionInGame } from '../engine/game-moves'
import type { Settings } from '../settings'
import { playedIn } from './games'
import type { Room } from './room'
import type { Rooms } from './rooms'

interface Parts {
  evaluations: Evaluations
  rooms: Rooms
}

/** What somebody has asked for comes in between, also where an earlier search has the answer at once. */
const rest = 20

/** Half of the processors stay free for what people wait for. */
export function enginesForRooms({ engineWorkers }: Pick<Settings, 'engineWorkers'>): number {
  return Math.max(1, Math.floor(engineWorkers / 2))
}

/** Has an engine look at the newest position of each game, as far as engines have nothing else to do. */
export class Situation {
  private readonly core: Core
  private readonly parts: Parts
  /** The rooms whose newest position nobody has seen, the longest waiting first. */
  private readonly waiting = new Set<number>()
  /** The ply that is looked at, by room. */
  private readonly running = new Map<number, number>()
  private resting = 0

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    parts.rooms.onChange((room) => this.follow(room))
  }

  private follow(room: Room): void {
    const game = playedIn(room)?.game
    if (!game || game.looks[game.moves.length] || this.running.get(room.id) === game.moves.length) return
    this.waiting.add(room.id)
    this.goOn()
  }

  private goOn(): void {
    const [id] = this.waiting
    if (id === undefined || this.running.size + this.resting >= enginesForRooms(this.core.settings)) return
    this.waiting.delete(id)
    const game = playedIn(this.parts.rooms.get(id))?.game
    if (!game || this.running.has(id)) return this.goOn()
    this.running.set(id, game.moves.length)
    this.look(id, game)
      .catch(noteFailure)
      .finally(() => {
        this.running.delete(id)
        this.resting += 1
        this.core.clock.after(rest, () => {
          this.resting -= 1
          this.goOn()
        })
      })
  }

  private async look(id: number, { start, moves }: { start: string; moves: readonly string[] }): Promise<void> {
    const position = positionInGame(parsePosition(start), moves)
    if (!hasLegalMove(position)) return
    // Nobody waits for it: each room counts as one who asks.
    const evaluation = await this.parts.evaluations.find(position, efforts.sketch, { owner: -id })
    if (!evaluation) return
    const score = position.side === 'red' ? scoreOf(evaluation) : -scoreOf(evaluation)
    const best = evaluation.lines.at(-1)?.moves[0] ?? ''
    atomically(this.core, () => this.note(id, moves, { score, best }))
  }

  private note(id: number, moves: readonly string[], look: Look): void {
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

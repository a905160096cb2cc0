/*
 * Acts for the bots in the rooms, driven by the changes that `Rooms` reports. Each change leads to
 * `react`, which sets alarms for answering a request and for getting ready, and starts or drops
 * the search for a move. Time passes between a decision and its alarm, so the alarm's code fetches
 * the room again and checks that the decision still fits. One thought is kept per room, together
 * with the line of moves that it belongs to. That line tells a change of the game from other
 * changes in the room.
 */
import { voteTypes, type AskType } from '@/core/protocol/room'
import { parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { parsePosition } from '@/rules/position'
import { Alarms } from '../core/alarms'
import { atomically, type Core } from '../core/core'
import { fraction } from '../core/random'
import { chooseMove } from '../engine/choice'
import { noteFailure, type EnginePool } from '../engine/engine-pool'
import { efforts, scoreOf, type Evaluations } from '../engine/evaluations'
import { isSameLine, positionInGame } from '../engine/game-moves'
import { strengthOfLevel, type Strength } from '../engine/levels'
import { thresholds } from '../computer/referee'
import type { Bots } from './bots'
import { chairs, otherChair, sideOfChair, type Chair } from './chair'
import type { FriendRooms } from './friend-rooms'
import { turnOf } from './game'
import { playerTimes } from './game-clock'
import { playedIn, type Games, type Played } from './games'
import type { Room } from './room'
import type { Rooms } from './rooms'
import { engineLevelOf } from './stages'

interface Parts {
  bots: Bots
  engines: EnginePool
  evaluations: Evaluations
  friendRooms: FriendRooms
  games: Games
  rooms: Rooms
}

/**
 * The line that a search was started for, and the means to stop that search once the line is out
 * of date.
 */
interface Thought {
  moves: readonly string[]
  control: AbortController
}

const thinkingTime = { least: 2000, most: 12_000 }
const reaction = 1500
const nextTry = 3000

/** Whoever waits for the bot on that chair. */
function opponentOf({ id, seats }: Room, chair: Chair): number {
  // An empty chair gives the negated room number, which can't be mistaken for somebody's uid.
  return seats[otherChair(chair)]?.uid ?? -id
}

/** Plays for the bots, wherever one sits: moves, answers requests, and is ready for the next game. */
export class BotPlayer {
  private readonly core: Core
  private readonly parts: Parts
  private readonly alarms: Alarms
  private readonly thoughts = new Map<number, Thought>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.alarms = new Alarms(core)
    parts.rooms.onChange((room) => this.react(room))
  }

  private react(room: Room): void {
    const played = playedIn(room)
    const asked = played?.game.asked
    // The bot that matters here is the one opposite to whoever asked.
    const isAsked = asked !== undefined && this.levelAt(room, otherChair(asked.by)) !== undefined
    this.alarms.when(`ask ${room.id}`, isAsked, reaction, () => void this.answer(room.id).catch(noteFailure))
    const resting = room.state === 'waiting' ? this.restingBot(room) : undefined
    this.alarms.when(`ready ${room.id}`, resting !== undefined, reaction, () => this.getReady(room.id))
    this.think(room.id, played)
  }

  private restingBot(room: Room): number | undefined {
    // Levels count from 1, so a found level is always truthy, and people, who have none, are
    // passed over.
    return chairs.map((chair) => room.seats[chair]).find((seat) => seat && !seat.isReady && this.parts.bots.levelOf(seat.uid))?.uid
  }

  private getReady(id: number): void {
    // The room may have closed, or the bot may have left or become ready, since the alarm was set.
    const room = this.parts.rooms.get(id)
    const bot = room && this.restingBot(room)
    if (bot) this.parts.friendRooms.setReady(room, bot)
  }

  /** Declines a draw while it stands well; moves are taken back only in games for a level. */
  private async answer(id: number): Promise<void> {
    const played = playedIn(this.parts.rooms.get(id))
    const asked = played?.game.asked
    if (!asked) return
    const chair = otherChair(asked.by)
    const consents: Readonly<Record<AskType, () => boolean | Promise<boolean>>> = {
      [voteTypes.takeBack]: () => played.room.level !== undefined,
      [voteTypes.draw]: () => this.takesDraw(played, chair),
    }
    const agrees = await consents[asked.type]()
    const now = playedIn(this.parts.rooms.get(id))
    // Looking at the position takes time, and the request may be gone or replaced by then. The
    // time of the request shows whether it is still the same one.
    if (now?.game.asked?.at === asked.at) atomically(this.core, () => this.parts.games.answer(now, chair, asked.type, agrees))
  }

  private async takesDraw({ room, game }: Played, chair: Chair): Promise<boolean> {
    if (game.moves.length < thresholds.draw_min_plies) return false
    const position = positionInGame(parsePosition(game.start), game.moves)
    const evaluation = await this.parts.evaluations.find(position, efforts.look, { owner: opponentOf(room, chair) })
    // Without an evaluation the position counts as even.
    const score = evaluation ? scoreOf(evaluation) : 0
    // The score is seen from the side to move, so it is turned round when that is the opponent: 80
    // for him is -80 for the bot.
    return (position.side === sideOfChair(chair) ? score : -score) < thresholds.draw_ai_score
  }

  private think(id: number, played: Played | null): void {
    const running = this.thoughts.get(id)
    // Changes that leave the moves as they are, such as somebody getting ready, must not start the
    // search again. A finished thought stays in the map too, so its waiting move isn't chosen
    // anew.
    if (running && played && isSameLine(running.moves, played.game.moves)) return
    running?.control.abort()
    this.thoughts.delete(id)
    // The alarm of the old line goes together with its search.
    this.alarms.set(`move ${id}`, null, () => {})
    const level = played && this.levelAt(played.room, turnOf(played.game).mover)
    if (!played || !level) return
    const thought = { moves: played.game.moves, control: new AbortController() }
    this.thoughts.set(id, thought)
    this.choose(played, level, thought).catch((error: unknown) => {
      noteFailure(error)
      // Otherwise the next call of `think` would find the same line and return without a new
      // search.
      this.thoughts.delete(id)
      this.alarms.set(`move ${id}`, this.core.clock.now() + nextTry, () => this.parts.rooms.noteChange(id))
    })
  }

  private async choose({ room, game, rule }: Played, level: number, { moves, control: { signal } }: Thought): Promise<void> {
    const { clock, random } = this.core
    const begun = clock.now()
    const choice = await chooseMove({
      position: positionInGame(parsePosition(game.start), moves), strength: this.strengthOf(level), ply: moves.length,
      only: this.parts.games.judgeOf(room, game).withoutLoss(moves), random,
      search: (search) => this.parts.engines.run(search, { urgency: 'move', owner: opponentOf(room, turnOf(game).mover), signal }),
    })
    const move = parseMoveCoords(choice?.moves[0])
    // A search that was stopped must not set the alarm, which may by now belong to a newer line.
    if (!move || signal.aborted) return
    const turn = turnOf(game)
    const { gametime, steptime } = playerTimes(rule, game.clock, turn, begun)[turn.mover]
    // Mostly quick, and never in time trouble.
    const most = Math.min(thinkingTime.most, 1000 * Math.min(steptime / 3, rule.readtime > 0 ? Infinity : gametime / 20 + rule.addsecond))
    // Squaring the fraction makes short waits the more frequent ones. With 60 s for a step and a
    // reading time, `most` is 12000, and a fraction of 0.5 gives 2000 + 10000 * 0.25 = 4500 ms.
    // With 3 s left for the step, `most` is 1000 and the bot takes just that.
    const takes = Math.min(most, thinkingTime.least) + Math.max(0, most - thinkingTime.least) * fraction(random) ** 2
    // Counted from the beginning of the search, so the engine's time is part of the wait and
    // doesn't come on top.
    this.alarms.set(`move ${room.id}`, begun + takes, () => this.move(room.id, moves, move))
  }

  private move(id: number, moves: readonly string[], move: MovePoints): void {
    const played = playedIn(this.parts.rooms.get(id))
    // Between choice and alarm a move may have been taken back or the game may have ended, and
    // then the chosen move no longer fits.
    if (!played || !isSameLine(played.game.moves, moves)) return
    // First the answer that it owes: playing on would be a refusal.
    if (played.game.asked) this.alarms.set(`move ${id}`, this.core.clock.now() + reaction, () => this.move(id, moves, move))
    else this.parts.games.play(played, move)
  }

  /** Where a level lies between two of the engine, each plays its share of the moves. */
  private strengthOf(level: number): Strength {
    const below = Math.floor(level)
    // At level 3.25 a fraction below 0.25 gives level 4, and the others give level 3.
    return strengthOfLevel(fraction(this.core.random) < level - below ? below + 1 : below)
  }

  /** How strong the bot on that chair plays here; undefined for a person. */
  private levelAt({ seats, level }: Room, chair: Chair): number | undefined {
    // An empty chair is looked up as uid 0, which is no bot's.
    const botLevel = this.parts.bots.levelOf(seats[chair]?.uid ?? 0)
    // In a room with a level of its own, that level decides, and not the one of the bot sitting
    // there.
    return botLevel && (level === undefined ? botLevel : engineLevelOf(level))
  }
}

import { errnoForcedRecover, errnoNoRight, errnoRefused } from '@/core/protocol/errno'
import { voteTypes, type AskType, type RoomTimeRule, type VoteType } from '@/core/protocol/room'
import { isSameBoard } from '@/rules/board'
import { mayPlay } from '@/rules/legality'
import { formatIccsMove, type MovePoints } from '@/rules/move-text'
import { parsePosition, startFen } from '@/rules/position'
import { toWirePoints } from '@/rules/wire-move'
import { Alarms } from '../core/alarms'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import { GameJudge } from '../engine/game-judge'
import { chairs, otherChair, type Chair } from './chair'
import { newGame, turnOf, withMove, withoutLastMoveOf, type Game } from './game'
import { flagTime, playerTimes } from './game-clock'
import { moveAction } from './move-action'
import { chairOf, isFriendly, unready, type Room } from './room'
import type { RoomView } from './room-view'
import type { Rooms } from './rooms'
import type { GameOver, Settlement } from './settlement'
import type { UntoldEndings } from './untold-endings'
import { withAsk } from './votes'

interface Parts {
  rooms: Rooms
  settlement: Settlement
  untoldEndings: UntoldEndings
  view: RoomView
}

/** A room whose game is going on. */
export interface Played {
  room: Room
  game: Game
  rule: RoomTimeRule
}

/** An app refuses for its user after 10 s; its answer may be on the way. */
const askLapse = 12_000
/** Apps need a moment to find the service again. */
const comeBack = 5000
const colours = ['红方', '黑方'] as const

/** The games in the rooms: whatever changes one ends up here, from people, bots and clocks alike. */
export class Games {
  private readonly core: Core
  private readonly parts: Parts
  private readonly alarms: Alarms
  /** Of the running games, by room. */
  private readonly judges = new Map<number, GameJudge>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.alarms = new Alarms(core)
    parts.rooms.onChange((room) => this.setAlarms(room))
  }

  /** The room of a player and his chair; refuses everybody else. */
  seatOf(uid: number): Played & { chair: Chair } {
    const room = this.parts.rooms.roomOf(uid)
    const chair = chairOf(room, uid)
    if (chair === undefined) throw refuse('只有对局双方可以操作', errnoNoRight)
    const played = playedIn(room)
    if (!played) throw refuse('对局未在进行中')
    return { ...played, chair }
  }

  begin(room: Room, rule: RoomTimeRule): Room {
    const { rooms, view } = this.parts
    const game = newGame(room.layout || startFen, rule, this.core.clock.now())
    const begun: Room = { ...room, state: 'playing', rule, game, ending: undefined }
    rooms.save(begun)
    // The page of the levels waits for the room alone.
    if (room.level !== undefined) return begun
    const playData = view.playData(begun)
    for (const uid of rooms.people(room)) {
      this.core.connections.push(uid, 'onMsg_gameStart', { roomID: room.id, ...view.payload(begun, uid, playData) })
    }
    return begun
  }

  /**
   * A move as an app asks for it, late, doubled or wrong; answers what its player has to be warned of. `known` is the
   * position that the app had before it, as text.
   */
  move(uid: number, roomID: number, move: MovePoints, known: string): string | undefined {
    const { room, game, rule, chair } = this.seatOf(uid)
    if (room.id !== roomID) throw refuse('您不在该房间中', errnoNoRight)
    const turn = turnOf(game)
    const isPlayed = turn.mover !== chair && game.moves.at(-1) === formatIccsMove(move.from, move.to)
    if (isPlayed) return this.judgeOf(room, game).judge(game.moves).warning?.message
    if (this.core.clock.now() >= flagTime(rule, game.clock, turn)) throw refuse('您已超时')
    const position = this.judgeOf(room, game).positionAfter(game.moves)
    if (turn.mover !== chair || (known !== game.position && !isSameBoard(parsePosition(known).board, position.board))) {
      throw refuse('局面已更新', errnoForcedRecover, this.parts.view.payload(room, uid))
    }
    if (!mayPlay(position, move)) throw refuse('不能这样走', errnoRefused, this.parts.view.payload(room, uid))
    return this.play({ room, game, rule }, move)
  }

  /** A legal move of the side to move; answers what its player has to be warned of. */
  play({ room, game, rule }: Played, move: MovePoints): string | undefined {
    const { rooms } = this.parts
    const now = this.core.clock.now()
    const chair = turnOf(game).mover
    // Playing on is an answer too.
    if (game.asked && game.asked.by !== chair) this.tellAnswer(room, game.asked, false)
    const asked = game.asked?.by === chair ? game.asked : undefined
    const judge = this.judgeOf(room, game)
    const after = { ...withMove(game, rule, judge.positionAfter(game.moves), move, now), asked }
    const { end, warning } = judge.judge(after.moves)
    const turn = turnOf(after)
    const played = { ...room, game: after }
    rooms.save(played)
    rooms.tell(room, 'onMsg_chessMove', {
      movesIndex: after.moves.length,
      move_chess_data: toWirePoints(move),
      move_chess_user: chair,
      current_user: turn.mover,
      player_time: playerTimes(rule, after.clock, turn, now)[chair],
      prev_board: game.position,
      action: moveAction(judge, end?.reason),
    })
    if (end) this.end(played, after, end)
    return warning?.message
  }

  judgeOf({ id }: Room, { start }: Game): GameJudge {
    const judge = this.judges.get(id) ?? new GameJudge(parsePosition(start))
    this.judges.set(id, judge)
    return judge
  }

  vote(uid: number, type: VoteType): void {
    const { room, game, chair } = this.seatOf(uid)
    if (type === voteTypes.resign) this.end(room, game, { result: winOf(otherChair(chair)), reason: `${colours[chair]}认输` })
    else this.ask(room, game, chair, type)
  }

  private ask(room: Room, game: Game, chair: Chair, type: AskType): void {
    const after = withAsk(game, chair, type, this.core.clock.now())
    if (after === game) return
    this.parts.rooms.save({ ...room, game: after })
    const other = room.seats[otherChair(chair)]
    if (other) this.core.connections.push(other.uid, 'onMsg_voteApply', { type })
  }

  /** The answer of the one who is asked. */
  answer({ room, game }: Played, chair: Chair, type: VoteType, agrees: boolean): void {
    const { asked } = game
    if (asked?.type !== type || asked.by === chair) throw refuse('请求已失效')
    this.tellAnswer(room, asked, agrees)
    const answered = { ...game, asked: undefined }
    if (!agrees) return this.parts.rooms.save({ ...room, game: answered })
    const grants: Readonly<Record<AskType, () => void>> = {
      [voteTypes.takeBack]: () => {
        this.parts.rooms.save({ ...room, game: withoutLastMoveOf(answered, asked.by, this.core.clock.now()) })
        this.parts.rooms.tell(room, 'onMsg_undoChess', null)
      },
      [voteTypes.draw]: () => this.end(room, answered, { result: 3, reason: '双方议和' }),
    }
    grants[asked.type]()
  }

  private tellAnswer(room: Room, { type, by }: NonNullable<Game['asked']>, agree: boolean): void {
    const asker = room.seats[by]
    if (asker) this.core.connections.push(asker.uid, 'onMsg_voteApply', { type, result: 1, agree })
  }

  /** Promises somebody in the room the record of its game, or takes that back; answers whether he gets it now. */
  togglePromise(uid: number): boolean {
    const played = playedIn(this.parts.rooms.roomOf(uid))
    if (!played) throw refuse('对局未在进行中')
    const { room, game } = played
    const others = (game.promisedTo ?? []).filter((one) => one !== uid)
    const isPromised = others.length === (game.promisedTo ?? []).length
    this.parts.rooms.save({ ...room, game: { ...game, promisedTo: isPromised ? [...others, uid] : others } })
    return isPromised
  }

  /** Who leaves his game has lost it; he is no longer in the room. */
  desert({ room, game }: Played, chair: Chair): void {
    this.end(room, game, { result: winOf(otherChair(chair)), reason: `${colours[chair]}离开`, deserter: chair })
  }

  private end(room: Room, game: Game, over: GameOver): void {
    const { rooms, settlement, untoldEndings } = this.parts
    const now = this.core.clock.now()
    const clock = { ...game.clock, stopped: now }
    const times = room.rule && { player_times: playerTimes(room.rule, clock, turnOf(game), now) }
    const push = { ...settlement.settle(room, game, over), ...times }
    const ending = { at: now, push, missedBy: rooms.people(room).filter((uid) => !this.core.connections.isOnline(uid)) }
    if (isFriendly(room)) rooms.save({ ...room, state: 'waiting', seats: unready(room.seats), game: undefined, ending })
    else rooms.save({ ...room, state: 'over', game: { ...game, asked: undefined, clock }, ending })
    // Who has left a game by himself knows its end, unless it has changed his scores.
    const hasScores = push.plenk_game_end_data.changeNum !== undefined
    const knowing = hasScores || over.flagged !== undefined ? undefined : over.deserter
    for (const chair of chairs) {
      const uid = room.seats[chair]?.uid
      if (uid !== undefined && chair !== knowing) untoldEndings.note(uid, room.id, { side: chair === 0 ? 'red' : 'black', end: push })
    }
    rooms.tell(room, 'onMsg_gameEnd', push)
  }

  /** Goes on where a service that stopped has left the clocks; `stoppedAt` is the last that is known of it. */
  resume(stoppedAt: number): void {
    const now = this.core.clock.now()
    for (const room of this.parts.rooms.all({ state: 'playing' })) {
      if (!room.game) continue
      const { asked, clock } = room.game
      const since = now + comeBack - Math.max(0, stoppedAt - clock.since)
      this.parts.rooms.save({ ...room, game: { ...room.game, clock: { ...clock, since }, asked: asked && { ...asked, at: now } } })
    }
  }

  private setAlarms(room: Room): void {
    const played = playedIn(room)
    if (!played) this.judges.delete(room.id)
    const asked = played?.game.asked
    this.alarms.set(`flag ${room.id}`, played && flagTime(played.rule, played.game.clock, turnOf(played.game)), () => this.callFlag(room.id))
    this.alarms.set(`ask ${room.id}`, asked ? asked.at + askLapse : null, () => this.dropAsk(room.id))
  }

  private callFlag(id: number): void {
    const played = playedIn(this.parts.rooms.get(id))
    if (!played) return
    const { room, game, rule } = played
    const turn = turnOf(game)
    if (this.core.clock.now() < flagTime(rule, game.clock, turn)) return
    const flagged = turn.mover
    const isAway = !this.core.connections.isOnline(room.seats[flagged]?.uid ?? 0)
    this.end(room, game, { result: winOf(otherChair(flagged)), reason: `${colours[flagged]}超时`, flagged, ...(isAway && { deserter: flagged }) })
  }

  private dropAsk(id: number): void {
    const played = playedIn(this.parts.rooms.get(id))
    const asked = played?.game.asked
    if (asked && this.core.clock.now() >= asked.at + askLapse) this.answer(played, otherChair(asked.by), asked.type, false)
  }
}

export function playedIn(room: Room | undefined): Played | null {
  return room?.state === 'playing' && room.game && room.rule ? { room, game: room.game, rule: room.rule } : null
}

function winOf(chair: Chair): 1 | 2 {
  return chair === 0 ? 1 : 2
}

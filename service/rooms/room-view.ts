/*
 * Puts together what the app is shown of a room, from the room itself, the accounts, ratings,
 * orders and connections. `playData` holds what is the same for everybody, and `payload` adds what
 * depends on the one who looks. Nothing is cached or saved here: clocks and presence are those of
 * the moment of the call.
 */
import type { Pair, PlayData, PlayPayload, RoomPlayer, RoomTimeRule, RoomWatcher, TableRow, VisitorPush } from '@/core/protocol/room'
import { toStep4List } from '@/rules/game-line'
import { parseMoveCoords } from '@/rules/move-text'
import { toWirePoints } from '@/rules/wire-move'
import type { Accounts } from '../accounts/accounts'
import { gradeOf, strengthGrades } from '../common/grades'
import type { Core } from '../core/core'
import type { Orders } from '../orders/orders'
import type { Ratings } from '../ratings/ratings'
import type { Chair } from './chair'
import { turnOf, type Game } from './game'
import { playerTimes } from './game-clock'
import { isFriendly, roleIn, type Room } from './room'
import type { Rooms } from './rooms'

interface Parts {
  accounts: Accounts
  orders: Orders
  ratings: Ratings
  rooms: Rooms
}

const readyStatus = 504
/** Of those who watch; the others are only counted. */
const mostListed = 100

/** Rooms as the app sees them. */
export class RoomView {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /**
   * Who sends to several people can build `playData` once and pass it in, as `Games.begin` does;
   * otherwise it is made afresh for each call.
   */
  payload(room: Room, uid: number, playData = this.playData(room)): PlayPayload {
    // Stays undefined without a game and then adds no field. It is spread into a copy, so one
    // user's mark never gets into the shared data.
    const own = room.game && { isCollect: room.game.promisedTo?.includes(uid) ? 1 : 0 } as const
    return { playData: { ...playData, ...own }, role: roleIn(room, uid), isplaying: room.state === 'playing' ? 1 : 0, roomType: room.type }
  }

  playData(room: Room): PlayData {
    const { id, type, game, creator, rule, layout, chat, muted } = room
    // Fetched once for both the list and the count: with 250 watchers 100 are listed, but
    // `observesLength` says 250.
    const spectators = this.parts.rooms.spectators(room)
    // The game's fields need a game and a rule, so a waiting friend room has none of them. The
    // counts of votes left then fall back to 3 for each side.
    return {
      roomID: id,
      roomType: type,
      ...(game && rule && this.gameFields(game, rule)),
      ...(rule && { time_rule: rule }),
      players: this.players(room),
      ...(isFriendly(room) && { creatorID: creator }),
      observes: spectators.slice(0, mostListed).map((uid) => this.watcher(uid)),
      observesLength: spectators.length,
      messageContent: [...chat],
      vote_undo_last_count: game?.asksLeft[1] ?? [3, 3],
      vote_peace_last_count: game?.asksLeft[2] ?? [3, 3],
      forbiddenUids: [...muted],
      initMap: layout,
    }
  }

  /** For lists of games that can be watched. */
  tableRow(room: Room): TableRow {
    const players = this.players(room)
    // The same pair goes out under two names.
    return { roomID: room.id, players, usersInfo: players, pgNum: this.parts.rooms.spectators(room).length }
  }

  visitor(room: Room, uid: number): VisitorPush {
    return { ...this.watcher(uid), role: roleIn(room, uid) }
  }

  private players(room: Room): Pair<RoomPlayer | null> {
    // An empty chair gives null and isn't left out, so that the index in the pair remains the
    // chair.
    const player = (chair: Chair): RoomPlayer | null => {
      const seat = room.seats[chair]
      if (!seat) return null
      const { uid, isReady } = seat
      const strength = this.parts.ratings.value(uid, 'strength')
      const isQvxVip = this.parts.orders.membership(uid).ai ? 1 : 0
      // Here the role comes from the chair itself, 1 for red and 2 for black, in agreement with
      // `roleIn`.
      return { ...this.watcher(uid), strength, role: chair === 0 ? 1 : 2, status: isReady ? readyStatus : 0, isQvxVip }
    }
    return [player(0), player(1)]
  }

  private watcher(uid: number): RoomWatcher {
    const { nickname, avatar, bot } = this.parts.accounts.get(uid)
    const strengthname = gradeOf(strengthGrades, this.parts.ratings.value(uid, 'strength'))
    // A bot counts as present whatever its connection. A person has to be online and must not be
    // noted as away.
    return { uid, nickname, avatar, strengthname, isLogin: bot === 1 || (this.core.connections.isOnline(uid) && this.parts.rooms.awaySince(uid) === null) }
  }

  private gameFields(game: Game, rule: RoomTimeRule): Partial<PlayData> {
    const turn = turnOf(game)
    // Before the first move there is no last one. `prevMove` is left out whenever no coordinates
    // come back.
    const last = parseMoveCoords(game.moves.at(-1))
    // `player_times` is worked out for this instant, so the result is a snapshot and shouldn't be
    // kept for later. A look without a score becomes null, which keeps the scores in step with
    // `looks`.
    return {
      chessid_map: game.position,
      move_chess_step: game.moves.length,
      current_user: turn.mover,
      moves: toStep4List(game.moves).join(''),
      ...(last && { prevMove: toWirePoints(last) }),
      player_times: playerTimes(rule, game.clock, turn, this.core.clock.now()),
      scores: game.looks.map((look) => look?.score ?? null),
    }
  }
}

import type { Matched, MatchedPush, RoomTimeRule, RoomType } from '@/core/protocol/room'
import type { Core } from '../core/core'
import { fraction } from '../core/random'
import type { Bots } from '../rooms/bots'
import { chairs, sideOfChair, type Chair } from '../rooms/chair'
import type { Games } from '../rooms/games'
import { chairOf, type Room } from '../rooms/room'
import type { RoomView } from '../rooms/room-view'
import type { Rooms } from '../rooms/rooms'
import type { Visits } from '../rooms/visits'

interface Parts {
  bots: Bots
  games: Games
  rooms: Rooms
  view: RoomView
  visits: Visits
}

interface Match {
  type: RoomType
  rule: RoomTimeRule
  level?: number
  creator?: number
}

/** Seats two players in a new room, wherever they were, and lets them begin. */
export class Pairing {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** `chair` is the first one's; drawn when it doesn't matter. */
  seat(one: number, other: number, match: Match, chair: Chair = fraction(this.core.random) < 0.5 ? 0 : 1): Room {
    const { bots, games, rooms, visits } = this.parts
    const players = chair === 0 ? [one, other] : [other, one]
    const [red, black] = players.map((uid) => ({ uid, isReady: true }))
    const people = players.filter((uid) => !bots.levelOf(uid))
    for (const uid of people) visits.free(uid)
    const room = rooms.open({ ...match, state: 'waiting', seats: [red ?? null, black ?? null] })
    for (const uid of people) rooms.enter(room, uid)
    // Who asks for a match against the computer has it in the answer.
    if (match.type !== 'AI' || match.level !== undefined) for (const uid of people) this.tell(room, uid)
    return games.begin(room, match.rule)
  }

  /** Tells a player of his room; also again, when his line was broken. */
  tell(room: Room, uid: number): void {
    const players = chairs.flatMap((chair) => {
      const seat = room.seats[chair]
      return seat ? [{ uid: seat.uid, role: roles[chair] }] : []
    })
    const chair = chairOf(room, uid) ?? 0
    const push: MatchedPush = { roomID: room.id, roomType: room.type, side: sideOfChair(chair), seated: 1, role: roles[chair], players }
    this.core.connections.push(uid, 'onMsg_matchTable', push)
  }

  reply(room: Room, uid: number): Matched {
    return { isplaying: 1, playData: { ...this.parts.view.playData(room), side: sideOfChair(chairOf(room, uid) ?? 0), seated: 1 } }
  }
}

const roles = [1, 2] as const

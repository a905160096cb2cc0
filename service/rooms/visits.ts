import { errnoAlreadyInRoom, errnoRoomGone } from '@/core/protocol/errno'
import type { PlayPayload, RoomRole } from '@/core/protocol/room'
import { words } from '@/core/protocol/words'
import { Alarms } from '../core/alarms'
import type { Core } from '../core/core'
import { Pace } from '../core/pace'
import { refuse } from '../core/refusal'
import { chairs, type Chair } from './chair'
import { playedIn, type Games } from './games'
import { chairOf, isFriendly, withSeat, type Room } from './room'
import type { RoomView } from './room-view'
import type { Rooms } from './rooms'

interface Parts {
  games: Games
  rooms: Rooms
  view: RoomView
}

/** Who stands up leaves and comes back as a spectator: his room and his mark as its creator wait so long. */
const emptyRoomWaits = 10_000
const creatorIsMissed = 3000
const absenceEnds = 600_000
/** Whoever sends the link of his room from another app is away for a while. */
const awayCreatorIsMissed = 25_000
const awayPlayerKeepsSeat = 120_000

/** How people come into rooms, sit down, and go. */
export class Visits {
  private readonly core: Core
  private readonly parts: Parts
  private readonly alarms: Alarms
  /** Everybody in a room hears who comes and goes. */
  private readonly pace: Pace

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.alarms = new Alarms(core)
    this.pace = new Pace(core.clock, { every: 500, atOnce: 20 })
    parts.rooms.onChange((room) => this.setAlarms(room))
  }

  find(roomID: number): Room {
    const room = this.parts.rooms.get(roomID)
    if (!room) throw refuse(words.roomMissing, errnoRoomGone)
    return room
  }

  /** Takes a free seat of a waiting friend room, unless he only wants to watch; else he watches. */
  join(uid: number, roomID: number, role: RoomRole | undefined): PlayPayload {
    const { rooms, view } = this.parts
    const wanted = this.find(roomID)
    const current = rooms.of(uid)
    // Back in his own seat he reads the room, which tells the others that he is here.
    const isInSeat = current?.id === roomID && isFriendly(current) && chairOf(current, uid) !== undefined
    if (current && (isInSeat || this.isBound(current, uid))) {
      throw refuse('您有未结束的对局，请先处理', errnoAlreadyInRoom, current.id === roomID ? view.payload(current, uid) : null)
    }
    if (wanted.state === 'over' && current?.id !== roomID) throw refuse('对局已结束', errnoRoomGone)
    const chair = wanted.state === 'waiting' && role !== 3 ? chairs.find((each) => !wanted.seats[each]) : undefined
    if (current?.id === roomID && chair === undefined) {
      rooms.noteReturn(uid)
      return view.payload(current, uid)
    }
    this.pace.keep(uid)
    if (current) this.takeOut(current, uid)
    const room = chair === undefined ? wanted : withSeat(wanted, chair, { uid, isReady: false })
    if (room !== wanted) rooms.save(room)
    this.enter(room, uid)
    return view.payload(room, uid)
  }

  enter(room: Room, uid: number): void {
    const { rooms, view } = this.parts
    rooms.enter(room, uid)
    rooms.tell(room, 'onMsg_userEnter', view.visitor(room, uid), uid)
  }

  leave(uid: number, roomID: number): void {
    const room = this.parts.rooms.of(uid)
    if (room?.id !== roomID) throw refuse(words.roomMissing)
    this.takeOut(room, uid)
  }

  /** Seated in a running game, or in a friend room that he still sees: nobody else's room takes him away from there. */
  isBound(room: Room, uid: number): boolean {
    return chairOf(room, uid) !== undefined && (room.state === 'playing' || (isFriendly(room) && this.parts.rooms.awaySince(uid) === null))
  }

  /** A player of a running game. */
  isPlaying(uid: number): boolean {
    const room = this.parts.rooms.of(uid)
    return room?.state === 'playing' && chairOf(room, uid) !== undefined
  }

  /** Takes somebody who starts something new out of wherever he is, but for a running game of his own. */
  free(uid: number): void {
    if (this.isPlaying(uid)) throw refuse('您有未结束的对局，请先处理', errnoAlreadyInRoom)
    const room = this.parts.rooms.of(uid)
    if (room) this.takeOut(room, uid)
  }

  /** His app comes back by itself, to watch. */
  putOut(room: Room, uid: number): void {
    this.takeOut(room, uid)
    this.core.connections.announce(uid, 'onMsg_kickRoom', null, '您已被请出座位，转为旁观')
  }

  takeOut(room: Room, uid: number): void {
    const { games, rooms, view } = this.parts
    const visitor = view.visitor(room, uid)
    const chair = chairOf(room, uid)
    rooms.exit(room, uid)
    const played = playedIn(room)
    if (played && chair !== undefined) games.desert(played, chair)
    const left = rooms.get(room.id)
    if (left && chair !== undefined && isFriendly(left)) rooms.save(withSeat(left, chair, null))
    rooms.tell(room, 'onMsg_leaveRoom', visitor)
  }

  private setAlarms(room: Room): void {
    const { rooms } = this.parts
    const people = rooms.people(room)
    const isEmpty = people.length === 0
    const isAbandoned = !isEmpty && room.state !== 'playing' && !people.some((uid) => this.core.connections.isOnline(uid))
    const isOrphan = !isEmpty && isFriendly(room) && !people.includes(room.creator ?? 0)
    const isWaitedFor = isFriendly(room) && room.state === 'waiting' && people.some((uid) => rooms.awaySince(uid) === null)
    this.alarms.when(`empty ${room.id}`, isEmpty, isFriendly(room) ? emptyRoomWaits : 0, () => this.dissolve(room.id))
    this.alarms.when(`abandoned ${room.id}`, isAbandoned, absenceEnds, () => this.dissolve(room.id))
    this.alarms.when(`orphan ${room.id}`, isOrphan, creatorIsMissed, () => this.replaceCreator(room.id))
    const whenMissed = (uid: number | undefined, ms: number): number | null => {
      const since = isWaitedFor && uid !== undefined ? rooms.awaySince(uid) : null
      return since === null ? null : since + ms
    }
    const creator = isWaitedFor && !isOrphan && this.heirOf(room) !== undefined ? room.creator : undefined
    this.alarms.set(`away ${room.id}`, whenMissed(creator, awayCreatorIsMissed), () => this.replaceCreator(room.id))
    for (const chair of chairs) {
      const missed = whenMissed(room.seats[chair]?.uid, awayPlayerKeepsSeat)
      this.alarms.set(`seat ${room.id} ${chair}`, missed, () => this.freeSeat(room.id, chair))
    }
  }

  /** Its player watches when he comes back. */
  private freeSeat(id: number, chair: Chair): void {
    const { rooms, view } = this.parts
    const room = rooms.get(id)
    const seat = room?.seats[chair]
    if (!room || room.state !== 'waiting' || !seat || rooms.awaySince(seat.uid) === null) return
    const player = view.visitor(room, seat.uid)
    rooms.save(withSeat(room, chair, null))
    rooms.tell(room, 'onMsg_leaveRoom', player, seat.uid)
  }

  private dissolve(id: number): void {
    const { rooms } = this.parts
    const room = rooms.get(id)
    if (!room) return
    for (const uid of rooms.people(room)) this.core.connections.announce(uid, 'onMsg_closeRoom', null, '房间已解散')
    rooms.close(room)
  }

  private replaceCreator(id: number): void {
    const { rooms } = this.parts
    const room = rooms.get(id)
    const heir = room && this.heirOf(room)
    if (!room || heir === undefined) return
    rooms.save({ ...room, creator: heir })
    this.core.connections.announce(heir, 'onMsg_changeCreator', null, '由于房主离开，您成为该房间的房主')
  }

  /** Whoever is seated comes first, then who has been there longest; at a club's table visitors only watch. */
  private heirOf(room: Room): number | undefined {
    const { rooms } = this.parts
    const others = rooms.people(room).filter((uid) => uid !== room.creator)
    const here = others.filter((uid) => rooms.awaySince(uid) === null)
    const isSeated = (uid: number): boolean => chairOf(room, uid) !== undefined
    const isLeft = rooms.of(room.creator ?? 0)?.id !== room.id
    return here.find(isSeated) ?? (isLeft ? (others.find(isSeated) ?? (room.type === 'QS' ? undefined : others[0])) : undefined)
  }
}

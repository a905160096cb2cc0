/*
 * Takes a friends' room from its opening to the start of a game. What only the creator may do
 * passes one check of owner and state first, and a new time rule or layout withdraws the readiness
 * given before. Getting ready and coming back end in the same private test, which begins the game
 * once nothing is lacking. Changes are saved before the room is told of them.
 */
import { errnoAlreadyInRoom, errnoNoRight } from '@/core/protocol/errno'
import type { Pair, RoomTimeRule } from '@/core/protocol/room'
import { hasLegalMove } from '@/rules/legality'
import { formatPosition } from '@/rules/position'
import { checkPositionText } from '@/rules/position-text'
import { startPositionFault } from '@/rules/start-position'
import { refuse } from '../core/refusal'
import type { Chair } from './chair'
import type { Games } from './games'
import { chairOf, isFriendly, unready, withSeat, type Room, type Seat } from './room'
import type { Rooms } from './rooms'
import type { Visits } from './visits'

interface Parts {
  games: Games
  rooms: Rooms
  visits: Visits
}

/** Rooms that friends open for each other, while they wait for a game. */
export class FriendRooms {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  /**
   * Whoever is bound to a current room is refused; otherwise he is taken out of it before the new
   * one opens. He gets the given chair, not yet ready, and the other stays null.
   */
  create(uid: number, chair: Chair, facts: Pick<Room, 'type'> & Partial<Room>): Room {
    const { rooms, visits } = this.parts
    const current = rooms.of(uid)
    if (current && visits.isBound(current, uid)) throw refuse('您有未结束的对局，请先处理', errnoAlreadyInRoom)
    if (current) visits.takeOut(current, uid)
    const seat: Seat = { uid, isReady: false }
    const seats: Pair<Seat | null> = chair === 0 ? [seat, null] : [null, seat]
    // The facts are spread first, so they can't override state, creator or seats.
    const room = rooms.open({ ...facts, state: 'waiting', creator: uid, seats })
    rooms.enter(room, uid)
    return room
  }

  setRule(uid: number, rule: RoomTimeRule): Room {
    const room = this.ownRoom(uid)
    const changed = { ...room, rule, seats: unready(room.seats) }
    this.parts.rooms.save(changed)
    this.parts.rooms.tell(room, 'onMsg_updateRoom', { time_rule: rule })
    return changed
  }

  /** The first position of the games to come. Who was ready was so for another one. */
  setLayout(uid: number, text: string): void {
    const room = this.ownRoom(uid)
    // Throws before anything is saved, so a refused text leaves the layout and the ready seats as
    // they were.
    const layout = readLayout(text)
    this.parts.rooms.save({ ...room, layout, seats: unready(room.seats) })
    this.parts.rooms.tell(room, 'onMsg_updateRoom', { initMap: layout })
  }

  /** A game begins as soon as both are, and both are there. */
  setReady(room: Room, uid: number): void {
    const { rooms } = this.parts
    const chair = chairOf(room, uid)
    const seat = chair === undefined ? null : room.seats[chair]
    if (chair === undefined || !seat) throw refuse('请先入座', errnoNoRight)
    if (room.state !== 'waiting') throw refuse('对局已开始')
    if (!room.rule) throw refuse('请等待房主设置用时')
    // Asking twice is no error, but nothing is saved or announced again.
    if (seat.isReady) return
    const agreed = withSeat(room, chair, { ...seat, isReady: true })
    rooms.save(agreed)
    rooms.tell(room, 'onMsg_updateRoom', { status: 1, uid })
    // Passes on the saved room: in the old one this seat isn't ready yet, and no game would begin.
    this.beginWhenReady(agreed)
  }

  welcomeBack(room: Room, uid: number): void {
    // Has to come first, because the test for beginning asks who is away.
    this.parts.rooms.noteReturn(uid)
    this.beginWhenReady(room)
  }

  private beginWhenReady(room: Room): void {
    const { games, rooms } = this.parts
    if (!isFriendly(room) || room.state !== 'waiting' || !room.rule) return
    // An empty chair yields undefined and so holds the game back.
    if (room.seats.every((seat) => seat?.isReady && rooms.awaySince(seat.uid) === null)) games.begin(room, room.rule)
  }

  kick(uid: number, target: number): void {
    const room = this.ownRoom(uid)
    if (target === uid || chairOf(room, target) === undefined) throw refuse('对方不在座位上')
    this.parts.visits.putOut(room, target)
  }

  private ownRoom(uid: number): Room {
    const room = this.parts.rooms.roomOf(uid)
    if (room.creator !== uid) throw refuse('只有房主可以操作', errnoNoRight)
    if (room.state !== 'waiting') throw refuse('对局已开始')
    return room
  }
}

/**
 * Returns the position formatted anew rather than the text as it was sent.
 */
function readLayout(text: string): string {
  const { position, error } = checkPositionText(text)
  if (!position) throw refuse(error)
  const fault = startPositionFault(position)
  if (fault) throw refuse(fault)
  if (!hasLegalMove(position)) throw refuse('先走的一方无棋可走')
  return formatPosition(position)
}

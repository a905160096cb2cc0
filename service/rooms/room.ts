import type { GameEndPush, Pair, RoomChatLine, RoomRole, RoomTimeRule, RoomType } from '@/core/protocol/room'
import { chairs, type Chair } from './chair'
import type { Game } from './game'

export interface Seat {
  readonly uid: number
  /** For a game in a friend room. */
  readonly isReady: boolean
}

/** A room as it is kept: changes make another one. Who is in it stands in a table of its own: a player may leave his finished game. */
export interface Room {
  readonly id: number
  readonly type: RoomType
  /** A friend room waits again after each game, the others are over. */
  readonly state: 'waiting' | 'playing' | 'over'
  readonly seats: Readonly<Pair<Seat | null>>
  /** Of a friend room. */
  readonly creator?: number
  /** Where it stands, when it is a club's; tables count from 0. */
  readonly club?: number
  readonly club_table?: number
  /** Who has known the password of that table. */
  readonly admitted?: readonly number[]
  /** Missing at a club's table until its creator has chosen one. */
  readonly rule?: RoomTimeRule
  /** First position of a friend room's games; "" until somebody sets one up. */
  readonly layout: string
  /** Number of the level that is played for. */
  readonly level?: number
  /** Oldest first. */
  readonly chat: readonly RoomChatLine[]
  /** Who may not chat; -1 is everybody who watches. */
  readonly muted: readonly number[]
  /** The one that is played, or that the room was for. */
  readonly game?: Game
  readonly ending?: Ending
}

/** The end of the last game, for those whom it hasn't reached. */
export interface Ending {
  /** Milliseconds. */
  at: number
  push: GameEndPush
  missedBy: readonly number[]
}

/** Undefined for who isn't seated. */
export function chairOf({ seats }: Pick<Room, 'seats'>, uid: number): Chair | undefined {
  return chairs.find((chair) => seats[chair]?.uid === uid)
}

export function roleIn(room: Pick<Room, 'seats'>, uid: number): RoomRole {
  const chair = chairOf(room, uid)
  return chair === undefined ? 3 : chair === 0 ? 1 : 2
}

export function withSeat(room: Room, chair: Chair, seat: Seat | null): Room {
  const [red, black] = room.seats
  return { ...room, seats: chair === 0 ? [seat, black] : [red, seat] }
}

/** A friend's or a club's, where one game follows the other. */
export function isFriendly({ type }: Pick<Room, 'type'>): boolean {
  return type === 'HYDZ' || type === 'QS'
}

/** The same people, who have yet to agree to the next game. */
export function unready([red, black]: Room['seats']): Room['seats'] {
  return [red && { ...red, isReady: false }, black && { ...black, isReady: false }]
}

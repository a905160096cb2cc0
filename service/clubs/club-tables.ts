/*
 * Joins two things that make up a club's table: the settings that managers have stored for a
 * place, and the room that stands there at the moment. A place without either is still a table, as
 * long as its number is below the club's count. Opening a room and taking a seat go through the
 * same password check, and whoever passes is noted in the room itself, so he isn't asked again
 * while it stands. Managers change the settings and send people off their seats.
 */
import { longestTableInfo, type ClubTableRow, type TableSeat } from '@/core/protocol/clubs'
import { errnoNoRight } from '@/core/protocol/errno'
import type { SeatRefusal } from '@/core/protocol/room'
import type { Accounts } from '../accounts/accounts'
import { checkWords } from '../common/moderation'
import type { Core } from '../core/core'
import { Pace } from '../core/pace'
import { badRequest, refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { Chair } from '../rooms/chair'
import type { FriendRooms } from '../rooms/friend-rooms'
import { chairOf, type Room, type Seat } from '../rooms/room'
import type { Rooms } from '../rooms/rooms'
import type { Visits } from '../rooms/visits'
import type { Clubs } from './clubs'

interface Parts {
  accounts: Accounts
  clubs: Clubs
  friendRooms: FriendRooms
  rooms: Rooms
  visits: Visits
}

/** What somebody has ever changed about a table. */
interface Settings {
  club: number
  /**
   * Counts from 0: a club with 25 tables has places 0 to 24.
   */
  place: number
  /** "" for an open table. */
  password: string
  info: string
}

/** What those read who may not know a password. */
const hidden = '*'

/** The tables of the clubs: members open rooms at them, and everybody may watch. */
export class ClubTables {
  private readonly parts: Parts
  private readonly settings: Table<Settings>
  /** Of four digits, which are soon tried out. */
  private readonly guesses: Pace

  constructor(core: Core, parts: Parts) {
    this.parts = parts
    this.settings = core.store.table('club_table')
    this.guesses = new Pace(core.clock, { every: 30_000, atOnce: 10 })
  }

  page(uid: number, club: number, { limit, offset }: Page): ClubTableRow[] {
    // With 25 tables, offset 20 and limit 10 end at 25 and give places 20 to 24. An offset beyond
    // the end gives a negative length, which becomes an empty page.
    const end = Math.min(offset + limit, this.parts.clubs.need(club).tables)
    return this.rows(uid, club, Array.from({ length: Math.max(0, end - offset) }, (_, index) => offset + index))
  }

  /** In the order of `places`. */
  rows(uid: number, club: number, places: readonly number[]): ClubTableRow[] {
    const { clubs, rooms } = this.parts
    const knowsPasswords = clubs.isManager(uid, club)
    // Rooms and settings are each fetched once for the whole club, then looked up by place.
    const standing = new Map(rooms.ofClub(club).map((room) => [room.club_table, room]))
    const known = new Map(this.settings.find({ club }).map((settings) => [settings.place, settings]))
    // A table where nobody plays has null for playing, and one that was never changed null for
    // tableInfo. To those who don't manage the club a lock shows as the asterisk, while an open
    // table keeps its empty password, so they can tell the two apart.
    return places.map((place) => {
      const room = standing.get(place)
      const settings = known.get(place)
      return {
        playing: room ? { roomID: room.id, players: [this.seat(room.seats[0]), this.seat(room.seats[1])], pgNum: rooms.spectators(room).length } : null,
        tableInfo: settings ? { password: knowsPasswords ? settings.password : settings.password && hidden, info: settings.info } : null,
      }
    })
  }

  countInUse(club: number): number {
    return this.parts.rooms.ofClub(club).length
  }

  /** Seats the member in a new room there. Answers the one that stands there already, in which he may take a seat. */
  open(uid: number, club: number, place: number, { chair, password }: { chair: Chair; password: string }): { room: Room; isNew: boolean } {
    const { clubs, friendRooms, rooms } = this.parts
    // Nothing in here awaits, so two taps on one free table are handled one after the other: the
    // first makes the room, the second finds it standing.
    this.checkPlace(club, place)
    if (!clubs.isMember(uid, club)) throw refuse('加入棋社后才能开桌', errnoNoRight)
    // Asked even when a room stands there already, because the answer admits him to it.
    const fault = this.passwordFault(uid, club, place, password)
    if (fault) throw refuse(fault, errnoNoRight)
    const standing = rooms.atTable(club, place)
    if (standing && rooms.people(standing).length > 0) return { room: this.admit(standing, uid), isNew: false }
    // A room that everybody has left gives way to a new one at the same place.
    if (standing) rooms.close(standing)
    clubs.noteUse(club)
    // He is admitted from the start, so that standing up and sitting down again costs him no
    // password.
    return { room: friendRooms.create(uid, chair, { type: 'QS', club, club_table: place, admitted: [uid] }), isNew: true }
  }

  /** Why somebody may only watch, null when he may play. Who tells a password wants nothing else: a wrong one is refused. */
  seatRefusal(uid: number, room: Room, password?: string): SeatRefusal | null {
    const { club, club_table } = room
    // Compared with undefined because place 0 is a real table. Somebody who sits already isn't
    // asked anything.
    if (club === undefined || club_table === undefined || chairOf(room, uid) !== undefined) return null
    if (!this.parts.clubs.isMember(uid, club)) return { club, needs: 'membership' }
    // Admission belongs to the room: a password changed later doesn't shut out those whom this
    // room has admitted.
    const fault = room.admitted?.includes(uid) ? '' : this.passwordFault(uid, club, club_table, password)
    // Without a password the same fault isn't an error: he gets in as a spectator and learns what
    // is needed.
    if (fault && password !== undefined) throw refuse(fault, errnoNoRight)
    if (fault) return { club, needs: 'password' }
    this.admit(room, uid)
    return null
  }

  /** Before the next game at a table that he has sat at as a member. */
  checkPlayer(uid: number, { club }: Room): void {
    if (club !== undefined && !this.parts.clubs.isMember(uid, club)) throw refuse('您已不是该棋社的成员，不能继续对局', errnoNoRight)
  }

  kick(uid: number, club: number, place: number, target: number): void {
    const { clubs, rooms, visits } = this.parts
    // The right comes first, so that others don't learn from the refusals who sits there.
    clubs.needManager(uid, club)
    const room = rooms.atTable(club, place)
    if (!room || chairOf(room, target) === undefined) throw refuse('对方不在座位上')
    if (room.state === 'playing') throw refuse('对局进行中，不能请离')
    visits.putOut(room, target)
  }

  /** For somebody who isn't a member any more. A running game goes on to its end. */
  clearSeat(uid: number, club: number): void {
    const { rooms, visits } = this.parts
    const room = rooms.of(uid)
    // Where kick refuses, this does nothing: he may be in no room, in one of another club, or just
    // watching.
    if (room?.club === club && room.state === 'waiting' && chairOf(room, uid) !== undefined) visits.putOut(room, uid)
  }

  lock(uid: number, club: number, place: number, password: string): void {
    this.change(uid, club, place, { password })
  }

  describe(uid: number, club: number, place: number, info: string): void {
    if (info.length > longestTableInfo) throw refuse(`描述不能超过 ${longestTableInfo} 个字`)
    checkWords(info)
    this.change(uid, club, place, { info })
  }

  private change(uid: number, club: number, place: number, change: Partial<Settings>): void {
    this.parts.clubs.needManager(uid, club)
    this.checkPlace(club, place)
    // The first change creates the row. Later ones are laid over what is known, so a new password
    // keeps the description and the other way round.
    const known = this.settings.get({ club, place }) ?? { club, place, password: '', info: '' }
    this.settings.put({ ...known, ...change })
  }

  private checkPlace(club: number, place: number): void {
    // Place 25 of 25 tables is already one too many.
    if (place >= this.parts.clubs.need(club).tables) throw badRequest()
  }

  private passwordFault(uid: number, club: number, place: number, password = ''): string {
    const wanted = this.settings.get({ club, place })?.password
    // An empty answer means that nothing is wrong. Open tables and managers get it whatever
    // password came along.
    if (!wanted || this.parts.clubs.isManager(uid, club)) return ''
    if (!password) return '该桌已加锁，需要密码'
    // Stands after the check for a missing password, so merely asking isn't counted as a guess,
    // and before the comparison, so that a guess too many isn't answered with right or wrong.
    this.guesses.keep(uid)
    return password === wanted ? '' : '密码不正确'
  }

  private admit(room: Room, uid: number): Room {
    if (room.admitted?.includes(uid)) return room
    // The room that was passed in stays as it was; the copy is saved and returned.
    const admitted = { ...room, admitted: [...(room.admitted ?? []), uid] }
    this.parts.rooms.save(admitted)
    return admitted
  }

  private seat(seat: Seat | null): TableSeat | null {
    if (!seat) return null
    const { nickname, avatar } = this.parts.accounts.get(seat.uid)
    // The away key is there just for somebody who is away, otherwise it is left out.
    return { uid: seat.uid, nickname, avatar, ...(this.parts.rooms.awaySince(seat.uid) !== null && { away: 1 }) }
  }
}

import { errnoNotInRoom } from '@/core/protocol/errno'
import { placeOfRoom, type Place } from '@/core/protocol/members'
import type { RoomType } from '@/core/protocol/room'
import type { PushName, Pushes } from '@/core/protocol/socket-ops'
import type { Core } from '../core/core'
import { Memory } from '../core/memory'
import { refuse } from '../core/refusal'
import type { Table } from '../core/store'
import { nowhere } from '../members/members'
import { chairOf, roleIn, type Room } from './room'

interface Present {
  uid: number
  room: number
  at: number
  /** Since when his app is closed, or shows something else. */
  away?: number
}

type Watcher = (room: Room) => void

const [firstId, ids] = [100_000, 900_000]

/** The rooms, and who is in which: a person is in one at most, a bot in none, though it may sit in many. */
export class Rooms {
  private readonly core: Core
  private readonly rooms: Table<Room>
  private readonly present: Table<Present>
  /** Each move asks for all of these several times. */
  private readonly knownRooms: Memory<number, Room | undefined>
  private readonly places: Memory<number, Present | undefined>
  private readonly peopleIn: Memory<number, readonly number[]>
  private readonly watchers: Watcher[] = []

  constructor(core: Core) {
    this.core = core
    this.rooms = core.store.table('room')
    this.present = core.store.table('present')
    this.knownRooms = new Memory(core.store)
    this.places = new Memory(core.store)
    this.peopleIn = new Memory(core.store)
    core.connections.onPresence((uid, online) => this.notePresence(uid, online))
  }

  get(id: number): Room | undefined {
    return this.knownRooms.get(id, () => this.rooms.get({ id }))
  }

  all(where: Partial<Pick<Room, 'state'>> = {}): Room[] {
    return this.rooms.find(where, { order: 'id' })
  }

  /** Running games, those for a level left out. */
  watchable(type: RoomType, limit: number): Room[] {
    const sql = "select id from room where state = 'playing' and type = ? and json_extract(doc, '$.level') is null limit ?"
    return this.core.store.rows(sql, type, limit).flatMap(({ id }) => this.get(Number(id)) ?? [])
  }

  /** At a club's tables, without those that everybody has left. */
  ofClub(club: number): Room[] {
    return this.rooms.find({ club }, { order: 'club_table' }).filter(({ id }) => this.present.get({ room: id }))
  }

  /** At one of them, also when everybody has left it just now. */
  atTable(club: number, club_table: number): Room | undefined {
    return this.rooms.get({ club, club_table })
  }

  /** Where the person is. */
  of(uid: number): Room | undefined {
    const place = this.presence(uid)
    return place && this.get(place.room)
  }

  roomOf(uid: number): Room {
    const room = this.of(uid)
    if (!room) throw refuse('您不在任何房间中', errnoNotInRoom)
    return room
  }

  /** The same for rows about people: who still looks at a finished game plays no more, and nobody can join him. */
  placeOf(uid: number): Place {
    const room = this.of(uid)
    if (!room || room.state === 'over') return nowhere
    return {
      role: roleIn(room, uid), roomID: room.id, roomType: placeOfRoom[room.type], roomPlayersLength: room.seats.filter(Boolean).length,
    }
  }

  /** Everybody who is there, the first to come first. */
  people({ id }: Room): readonly number[] {
    return this.peopleIn.get(id, () => this.present.find({ room: id }, { order: 'at, uid' }).map(({ uid }) => uid))
  }

  /** Since when somebody in a room doesn't see it; null while he does, for bots, and for everybody elsewhere. */
  awaySince(uid: number): number | null {
    return this.presence(uid)?.away ?? null
  }

  /** His app shows the room. */
  noteReturn(uid: number): void {
    const place = this.presence(uid)
    if (place?.away === undefined) return
    this.place({ ...place, away: undefined })
    this.tellPresence(uid, true)
  }

  /** Who was in a room when the service stopped has to come back to it. */
  resume(): void {
    const now = this.core.clock.now()
    this.core.store.write('update present set away = ? where away is null or away > ?', now, now)
    this.places.clear()
  }

  /** Those who watch now. */
  spectators(room: Room): number[] {
    return this.people(room).filter((uid) => chairOf(room, uid) === undefined && this.awaySince(uid) === null)
  }

  open(facts: Pick<Room, 'type' | 'state' | 'seats'> & Partial<Room>): Room {
    const room: Room = { id: this.freeId(), layout: '', chat: [], muted: [], ...facts }
    this.save(room)
    return room
  }

  save(room: Room): void {
    const known = this.get(room.id)
    if (known) this.rooms.change(known, room)
    else this.rooms.put(room)
    this.knownRooms.set(room.id, room)
    this.noteChange(room.id)
  }

  close(room: Room): void {
    const { id } = room
    for (const uid of this.people(room)) this.places.forget(uid)
    this.present.remove({ room: id })
    this.peopleIn.forget(id)
    this.rooms.remove({ id })
    this.knownRooms.forget(id)
  }

  enter({ id }: Room, uid: number): void {
    const at = this.core.clock.now()
    this.place({ uid, room: id, at, ...(!this.core.connections.isOnline(uid) && { away: at }) })
    this.noteChange(id)
  }

  exit({ id }: Room, uid: number): void {
    this.present.remove({ uid, room: id })
    this.places.forget(uid)
    this.peopleIn.forget(id)
    this.noteChange(id)
  }

  tell<N extends PushName>(room: Room, name: N, data: Pushes[N], except?: number): void {
    for (const uid of this.people(room)) if (uid !== except) this.core.connections.push(uid, name, data)
  }

  /** Called after every change of a room, its people or their connections, and for every room at the start. */
  onChange(watcher: Watcher): void {
    this.watchers.push(watcher)
  }

  noteChange(id: number): void {
    this.core.connections.outbox.add(() => {
      const room = this.get(id)
      if (room) for (const watcher of this.watchers) watcher(room)
    })
  }

  /** A line alone brings nobody back: his app may show another page. */
  private notePresence(uid: number, online: boolean): void {
    const place = this.presence(uid)
    if (!place) return
    if (online) return this.noteChange(place.room)
    this.place({ ...place, away: place.away ?? this.core.clock.now() })
    this.tellPresence(uid, false)
  }

  private tellPresence(uid: number, online: boolean): void {
    const room = this.of(uid)
    if (!room) return
    this.tell(room, online ? 'onMsg_userInLine' : 'onMsg_userOutLine', { uid, role: roleIn(room, uid) }, uid)
    this.noteChange(room.id)
  }

  private presence(uid: number): Present | undefined {
    return this.places.get(uid, () => this.present.get({ uid }))
  }

  /** He may come from another room. */
  private place(place: Present): void {
    const before = this.presence(place.uid)
    if (before) this.peopleIn.forget(before.room)
    this.present.put(place)
    this.places.set(place.uid, place)
    this.peopleIn.forget(place.room)
  }

  private freeId(): number {
    for (;;) {
      const id = firstId + (Buffer.from(this.core.random(4)).readUInt32BE() % ids)
      if (!this.get(id)) return id
    }
  }
}

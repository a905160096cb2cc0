import { Alarms } from '../core/alarms'
import type { Core } from '../core/core'
import { turnOf } from './game'
import { playerTimes } from './game-clock'
import { playedIn } from './games'
import type { Rooms } from './rooms'

const beat = 1000
/** Every room is checked once in so many beats. */
const checkEvery = 10

/** Notes that the service lives, as long as games run: a killed one takes nobody's time. And tells each room how it stands. */
export class Heartbeat {
  private readonly core: Core
  private readonly rooms: Rooms
  private readonly alarms: Alarms
  private beats = 0

  constructor(core: Core, rooms: Rooms) {
    this.core = core
    this.rooms = rooms
    this.alarms = new Alarms(core)
    rooms.onChange(({ state }) => {
      if (state === 'playing') this.goOn()
    })
  }

  /** When the service was last known to live. */
  last(): number {
    return Number(this.core.store.row('select at from heartbeat')?.at ?? 0)
  }

  private goOn(): void {
    this.alarms.when('beat', true, beat, () => {
      const { clock, store } = this.core
      store.write('insert or replace into heartbeat (id, at) values (1, ?)', clock.now())
      this.beats += 1
      const sql = "select id from room where state = 'playing' and id % ? = ?"
      const rooms = store.rows(sql, checkEvery, this.beats % checkEvery)
      // All at once they would hold up the moves of others.
      for (const [index, { id }] of rooms.entries()) clock.after((beat * index) / rooms.length, () => this.check(Number(id)))
      if (store.row("select 1 from room where state = 'playing' limit 1")) this.goOn()
    })
  }

  private check(id: number): void {
    const played = playedIn(this.rooms.get(id))
    if (!played) return
    const { room, game, rule } = played
    const turn = turnOf(game)
    this.rooms.tell(room, 'onMsg_check', {
      map: game.position, movesIndex: game.moves.length, current_user: turn.mover,
      player_times: playerTimes(rule, game.clock, turn, this.core.clock.now()),
    })
  }
}

import type { Accounts } from '../accounts/accounts'
import { Alarms } from '../core/alarms'
import type { Core } from '../core/core'
import type { Ratings } from '../ratings/ratings'
import type { Bots } from '../rooms/bots'
import { chairOf, type Room } from '../rooms/room'
import type { Rooms } from '../rooms/rooms'
import { ratedRule } from '../rooms/time-rule'
import type { Pairing } from './pairing'

interface Parts {
  accounts: Accounts
  bots: Bots
  pairing: Pairing
  ratings: Ratings
  rooms: Rooms
}

/** Finds opponents for rated games. An app whose line was broken asks again. */
export class Searches {
  private readonly core: Core
  private readonly parts: Parts
  private readonly alarms: Alarms
  /** Never more than one waits: whoever comes next is his opponent. */
  private waiting: number | null = null

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.alarms = new Alarms(core)
    core.connections.onPresence((uid, online) => {
      if (!online) this.stop(uid)
    })
    parts.rooms.onChange((room) => {
      if (this.waiting !== null && room.state === 'playing' && chairOf(room, this.waiting) !== undefined) this.stop(this.waiting)
    })
  }

  /** The room, when somebody is there at once. */
  start(uid: number): Room | null {
    if (this.waiting !== null && this.waiting !== uid) return this.pair(this.waiting, uid)
    this.waiting = uid
    this.alarms.when('alone', true, 1000 * this.core.settings.botAfter, () => this.offerBot(uid))
    return null
  }

  stop(uid: number): void {
    if (this.waiting !== uid) return
    this.waiting = null
    this.alarms.set('alone', null, () => {})
  }

  /** Who wants people only goes on waiting. */
  private offerBot(uid: number): void {
    const { accounts, bots, ratings } = this.parts
    if (!accounts.settings(accounts.get(uid)).ai) this.pair(uid, bots.nearest(ratings.value(uid, 'strength')))
  }

  private pair(uid: number, other: number): Room {
    const room = this.parts.pairing.seat(uid, other, { type: 'QLCP', rule: ratedRule })
    this.stop(uid)
    return room
  }
}

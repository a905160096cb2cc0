import type { Accounts } from '../accounts/accounts'
import { Alarms } from '../core/alarms'
import type { Core } from '../core/core'
import type { Ratings } from '../ratings/ratings'
import type { Bots } from '../rooms/bots'
import { chairs } from '../rooms/chair'
import type { Room } from '../rooms/room'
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

const rated = { type: 'QLCP', rule: ratedRule } as const

/** Who looks for an opponent in a rated game. An app whose line was broken asks again. */
export class Searches {
  private readonly core: Core
  private readonly parts: Parts
  private readonly alarms: Alarms
  /** Their ratings. */
  private readonly searching = new Map<number, number>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.alarms = new Alarms(core)
    core.connections.onPresence((uid, online) => {
      if (!online) this.stop(uid)
    })
    parts.rooms.onChange(({ state, seats }) => {
      if (state === 'playing') for (const chair of chairs) this.stop(seats[chair]?.uid ?? 0)
    })
  }

  /** The room, when somebody is there at once. */
  start(uid: number): Room | null {
    const own = this.parts.ratings.value(uid, 'strength')
    const others = [...this.searching].filter(([other]) => other !== uid)
    const [nearest] = others.sort(([, a], [, b]) => Math.abs(a - own) - Math.abs(b - own))
    if (nearest) return this.pair(uid, nearest[0])
    if (this.searching.has(uid)) return null
    this.searching.set(uid, own)
    this.alarms.set(`alone ${uid}`, this.core.clock.now() + 1000 * this.core.settings.botAfter, () => this.offerBot(uid))
    return null
  }

  stop(uid: number): void {
    if (this.searching.delete(uid)) this.alarms.set(`alone ${uid}`, null, () => {})
  }

  /** Who wants people only goes on waiting. */
  private offerBot(uid: number): void {
    const { accounts, bots } = this.parts
    const own = this.searching.get(uid)
    if (own === undefined || accounts.settings(accounts.get(uid)).ai) return
    this.pair(uid, bots.nearest(own))
  }

  private pair(uid: number, other: number): Room {
    const room = this.parts.pairing.seat(uid, other, rated)
    this.stop(uid)
    this.stop(other)
    return room
  }
}

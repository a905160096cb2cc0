import type { Connection } from '../core/connections'
import type { Core } from '../core/core'
import type { Rooms } from './rooms'

/** So long a dead connection may look alive. */
const blindness = 30_000

/** Tells those how a game ended whose network was away just then. Somebody may hear it twice, nobody never. */
export class MissedEndings {
  private readonly core: Core
  private readonly rooms: Rooms

  constructor(core: Core, rooms: Rooms) {
    this.core = core
    this.rooms = rooms
    core.connections.onEnter((uid, connection) => this.repeat(uid, connection))
    core.connections.onPresence((uid, online) => {
      if (!online) this.noteLoss(uid)
    })
  }

  /** A service that was stopped may not have told anybody. */
  resume(stoppedAt: number): void {
    for (const room of this.rooms.all()) {
      const { ending } = room
      if (ending && stoppedAt - ending.at < blindness) this.rooms.save({ ...room, ending: { ...ending, missedBy: this.rooms.people(room) } })
    }
  }

  private repeat(uid: number, connection: Connection): void {
    const room = this.rooms.of(uid)
    const ending = room?.ending
    if (!ending) return
    const hasMissed = ending.missedBy.includes(uid)
    if (hasMissed || this.isRecent(ending.at)) this.core.connections.push(uid, 'onMsg_gameEnd', ending.push, connection)
    if (hasMissed) this.rooms.save({ ...room, ending: { ...ending, missedBy: ending.missedBy.filter((other) => other !== uid) } })
  }

  private noteLoss(uid: number): void {
    const room = this.rooms.of(uid)
    const ending = room?.ending
    if (!ending || !this.isRecent(ending.at) || ending.missedBy.includes(uid)) return
    this.rooms.save({ ...room, ending: { ...ending, missedBy: [...ending.missedBy, uid] } })
  }

  private isRecent(at: number): boolean {
    return this.core.clock.now() - at < blindness
  }
}

import type { Clock } from '@/core/clock'
import { joined } from '@/core/late'
import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { words } from '@/core/protocol/words'
import type { RoomService } from '@/network/play/room-service'
import { toUserErrorText } from '@/network/user-error-text'
import { sameId } from '../players/room-player'

const askAgainMs = 1500
const alreadyLeft: ResultRecord = { errno: 0, message: 'already left', data: null }

/** The service knows no such room any more: whoever wanted to leave it has left. */
export function isRoomGone({ message }: Pick<ResultRecord, 'message'>): boolean {
  return [words.roomDissolved, words.roomMissing].some((word) => message.includes(word))
}

interface RoomDepartureOptions {
  clock: Clock
  rooms: Pick<RoomService, 'leaveRoom' | 'getPlayData'>
  /** "" while there is none. */
  roomID(): string
  markRoomLeft(roomID: string): void
}

/** Leaves a room once; all who want to share one request. */
export class RoomDeparture {
  /** For good: a page that comes back has a new room. */
  isLeft = false
  private readonly options: RoomDepartureOptions
  private waiting = false

  constructor(options: RoomDepartureOptions) {
    this.options = options
  }

  /** Refused while the game runs its last steps; then it is tried again by itself. */
  readonly leave = joined(async (): Promise<ResultRecord> => {
    const roomID = this.options.roomID()
    if (this.isLeft || !roomID) return alreadyLeft
    try {
      const reply = await this.ask(roomID)
      if (succeeded(reply)) this.markLeft(roomID)
      else if (reply.message.includes(words.gameOver)) this.askAgain(roomID)
      return reply
    } catch (error) {
      return { errno: localFailureErrno, message: toUserErrorText(error), data: null }
    }
  })

  markLeft(roomID = this.options.roomID()): void {
    this.isLeft = true
    if (roomID) this.options.markRoomLeft(roomID)
  }

  private async ask(roomID: string): Promise<ResultRecord> {
    const reply = await this.options.rooms.leaveRoom({ roomID: Number(roomID) || roomID })
    return isRoomGone(reply) ? { ...reply, errno: 0 } : reply
  }

  private askAgain(roomID: string): void {
    if (this.waiting) return
    this.waiting = true
    this.options.clock.after(askAgainMs, () => {
      this.waiting = false
      // Without an answer nothing is known; the next one who leaves tries again.
      if (!this.isLeft) void this.leaveIfThere(roomID).catch(() => undefined)
    })
  }

  private async leaveIfThere(roomID: string): Promise<void> {
    const reply = await this.options.rooms.getPlayData({})
    const isThere = succeeded(reply) && sameId(reply.data?.playData?.roomID, roomID)
    if (!isThere || succeeded(await this.ask(roomID))) this.markLeft(roomID)
  }
}

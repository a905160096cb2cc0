/*
 * Asks the service to open a level and hands its room to onEntered. The answer to enter() is read
 * for success or refusal alone: the room comes as a push, for which bind() must be listening, or
 * is found by asking when the time limit passes or the service says that a game is running.
 * Success, failure, cancel() and unbind() all go through end(), which voids the entry's token and
 * timer, so a late answer is dropped. After cancel() a room that still comes is left.
 */
import type { Clock } from '@/core/clock'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { Newest } from '@/core/late'
import { errnoInviteState } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import { pushMatchTable } from '@/core/protocol/routes'
import { words } from '@/core/protocol/words'
import type { SocketClient } from '@/network/connection/socket-client'
import type { MatchService } from '@/network/play/match-service'
import type { RoomService } from '@/network/play/room-service'
import { toUserErrorText } from '@/network/user-error-text'
import { unwrapRoomReply } from '../play-data'
import { roomModeOf, roomTypeLevel, type RoomMode } from '../room-mode'
import { checkActiveRoom } from '../ways/active-room'

const roomLimitMs = 12_000

export interface GuankaEntryState {
  entering: boolean
  /** The level. */
  num: number | null
  error: string
}

/** The room that the user sits in now; an old game of his may be of another kind. */
export interface EnteredRoom {
  roomID: string
  mode: RoomMode
  num: number | null
}

interface GuankaEntryOptions {
  clock: Clock
  match: Pick<MatchService, 'inGuanka'>
  rooms: Pick<RoomService, 'getPlayData' | 'leaveRoom'>
  client: Pick<SocketClient, 'on'>
  ensureConnected(): Promise<void>
  onEntered(room: EnteredRoom): void
}

/** Has the service open an AI level, and waits for its room. */
export class GuankaEntryController {
  private readonly options: GuankaEntryOptions
  private readonly events = new EventEmitter<{ state: GuankaEntryState }>()
  /**
   * Its tokens tell code that returns from an await whether its entry still counts.
   */
  private readonly entries = new Newest()
  private state: GuankaEntryState = { entering: false, num: null, error: '' }
  private stopListening: (() => void) | null = null
  private stopTimer = () => {}
  /** The room of an entry that was given up may still come: nobody is going to play there. */
  private isUnwanted = false

  constructor(options: GuankaEntryOptions) {
    this.options = options
  }

  getState(): GuankaEntryState {
    return this.state
  }

  onStateChange(handler: Handler<GuankaEntryState>): () => void {
    return this.events.on('state', handler)
  }

  bind(): void {
    this.stopListening ??= this.options.client.on(pushMatchTable, (push) => {
      const room = unwrapRoomReply(push)
      // Rated games and challenges come by the same push and are not for this controller.
      if (!room || roomModeOf(room.roomType) !== roomTypeLevel) return
      // The push may overtake the answer to enter(); finish() then voids the token, so that
      // enter() returns without starting the timer.
      if (this.state.entering) this.finish({ roomID: String(room.roomID), mode: roomTypeLevel })
      else if (this.isUnwanted) this.leave(room.roomID)
    })
  }

  unbind(): void {
    this.stopListening?.()
    this.stopListening = null
    this.end({})
  }

  async enter(num: number): Promise<void> {
    if (this.state.entering) return
    const { clock, match, ensureConnected } = this.options
    const isNewest = this.entries.begin()
    // From here on a room that comes is wanted again, even if an earlier entry was given up.
    this.isUnwanted = false
    this.change({ entering: true, num, error: '' })
    try {
      await ensureConnected()
      if (!isNewest()) return
      const { errno, message } = await match.inGuanka({ num })
      if (!isNewest()) return
      if (succeeded({ errno })) {
        this.stopTimer = clock.after(roomLimitMs, () => void this.adoptRoom('进入关卡超时，请重试'))
      } else if (Number(errno) === errnoInviteState && message.includes(words.playing)) {
        await this.adoptRoom(message || '您有未结束的对局，请稍后再试')
      } else this.end({ error: message || '进入关卡失败' })
    } catch (error) {
      if (isNewest()) this.end({ error: toUserErrorText(error) })
    }
  }

  async cancel(): Promise<void> {
    if (!this.state.entering) return
    this.end({ error: '' })
    // The push and the check below may both hear of the room. Whichever is first clears this in
    // leave(), so the room is left once; a new enter() clears it too, and then the check leaves
    // nothing.
    this.isUnwanted = true
    const active = await checkActiveRoom(this.options.rooms)
    if (this.isUnwanted && active.status === 'playing' && active.mode === roomTypeLevel && !active.watch) this.leave(active.rid)
  }

  /** Nothing was heard of a room: the user may sit in it all the same. */
  private async adoptRoom(otherwise: string): Promise<void> {
    // A push that arrives during the check wins: finish() voids this token, and the room is not
    // handed over twice.
    const isNewest = this.entries.begin()
    const active = await checkActiveRoom(this.options.rooms)
    if (!isNewest()) return
    if (active.status === 'playing' && !active.watch) this.finish({ roomID: active.rid, mode: active.mode })
    else this.end({ error: otherwise })
  }

  private finish(room: Omit<EnteredRoom, 'num'>): void {
    this.end({ error: '' })
    // The call to end() has kept num, so the level can still be read here.
    this.options.onEntered({ ...room, num: this.state.num })
  }

  private leave(roomID: number | string): void {
    this.isUnwanted = false
    // The ID '12' is sent as 12, and one that is no number goes as it is. A failure is ignored, as
    // nobody waits for the result.
    this.options.rooms.leaveRoom({ roomID: Number(roomID) || roomID }).catch(() => undefined)
  }

  /** Whatever is still under way for this entry comes too late. */
  private end(change: Partial<GuankaEntryState>): void {
    this.entries.cancel()
    this.stopTimer()
    this.change({ entering: false, ...change })
  }

  private change(change: Partial<GuankaEntryState>): void {
    this.state = { ...this.state, ...change }
    this.events.emit('state', this.state)
  }
}

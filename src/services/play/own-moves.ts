/*
 * Shows a move of the user's in the held room before the service has answered, then keeps it or
 * takes it back. `play` starts `send`, which stores the move, lets `ask` repeat the request until
 * an answer counts, and then takes the move back, rereads the room or waits for the push. The move
 * object in `ownMove` is the shared token: timers and repeats first check that it is still the
 * same object, so those left from an older move do nothing.
 */
import type { Clock } from '@/core/clock'
import { pause, withLimit } from '@/core/late'
import { errnoForcedRecover, sessionLostErrno } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { routeChessMove } from '@/core/protocol/routes'
import type { SocketOps } from '@/core/protocol/socket-ops'
import type { RoomService } from '@/network/play/room-service'
import { toUserErrorText } from '@/network/user-error-text'
import type { MovePoints } from '@/rules/move-text'
import { positionAfter, type Position } from '@/rules/position'
import { toWireMove } from '@/rules/wire-move'
import type { HeldRoom } from './held-room'
import { normalizePlayPayload, playDataStep, type RoomReply } from './play-data'
import type { OwnMove } from './room-state'

const slowMs = 1000
const limitMs = 4000
/** The push with the move follows its answer directly. */
const pushLimitMs = 1000
const askAgainMs = 3000
const sendAgainMs = 1000

type ChessMove = SocketOps[typeof routeChessMove]['req']

/**
 * `reread` and `probeConnection` are also called detached from this object, so an implementation
 * can't rely on `this`.
 */
interface OwnMovesOptions {
  clock: Clock
  rooms: Pick<RoomService, 'chessMove'>
  isOpen(): boolean
  /** Reads the room anew, from now on. */
  reread(): Promise<RoomReply | null>
  probeConnection(): void
}

/** The user's moves stand at once, and stay when the service has taken them. */
export class OwnMoves {
  private readonly room: HeldRoom
  private readonly options: OwnMovesOptions

  constructor(room: HeldRoom, options: OwnMovesOptions) {
    this.room = room
    this.options = options
  }

  /** False when it isn't the user's turn. */
  play(move: MovePoints): boolean {
    const { mover, position, playData } = this.room.state
    // The count of plies before the move; 0 is a valid step, hence the test against null.
    const step = playDataStep(playData)
    if (!mover || !position || step === null) return false
    void this.send({ step, move, position: positionAfter(position, move) }, position)
    return true
  }

  private async send(own: OwnMove, before: Position): Promise<void> {
    const { room } = this
    const { clock } = this.options
    const ifWaiting = (act: () => void) => () => {
      if (this.isWaiting(own)) act()
    }
    // Must come before the request, because `ask` stops repeating a move that `ownMove` doesn't
    // hold.
    room.change({ ownMove: own })
    const stopSlow = clock.after(slowMs, ifWaiting(() => room.events.emit('networkSlow', undefined)))
    const reply = await this.ask(own, { roomID: room.state.roomID, move_chess_data: toWireMove(own.move, before) })
    stopSlow()
    if (!reply || !this.options.isOpen()) return
    // The room let go of the move while the request ran, so the answer no longer fits and the room
    // is read again.
    if (!this.isWaiting(own)) void this.options.reread()
    else if (!succeeded(reply)) this.takeBack(reply)
    else {
      if (reply.message) room.notice(reply.message)
      clock.after(pushLimitMs, ifWaiting(() => void this.askHowItStands(own)))
    }
  }

  /** On a broken line the service may have the move all the same. Sent again it counts once, and is answered. */
  private async ask(own: OwnMove, request: ChessMove): Promise<RoomReply | null> {
    const { clock, rooms, probeConnection } = this.options
    for (;;) {
      // A timeout and a failed call both end as null and are repeated with the same request: 4000
      // ms of silence and a pause of 1000 ms make one try about every 5 seconds.
      const reply = await withLimit(rooms.chessMove(request), limitMs, clock, () => new Error('no answer to a move')).catch(() => null)
      if (reply && Number(reply.errno) !== sessionLostErrno) return reply
      if (!this.isWaiting(own)) return null
      probeConnection()
      await pause(clock, sendAgainMs)
      if (!this.isWaiting(own)) return null
    }
  }

  private isWaiting(own: OwnMove): boolean {
    return this.options.isOpen() && this.room.state.ownMove === own
  }

  private takeBack({ errno, message, data }: RoomReply): void {
    // A refusal that brings a record replaces the room and drops the move in one step; without a
    // record the move goes first and a reread follows.
    if (data?.playData) this.room.adopt(data, { ownMove: null })
    else {
      this.room.change({ ownMove: null })
      void this.options.reread()
    }
    if (Number(errno) !== errnoForcedRecover) this.room.events.emit('moveRefused', { message: toUserErrorText(message, '走法无效') })
  }

  /** The service has taken the move, but the push that brings it is missing. */
  private async askHowItStands(own: OwnMove): Promise<void> {
    const { clock, reread } = this.options
    while (this.isWaiting(own)) {
      const reply = await reread()
      const { playData } = this.room.state
      // The state is read after the reply has come, and equal ply counts on both sides end the
      // wait.
      if (reply && succeeded(reply) && playDataStep(normalizePlayPayload(reply.data)) === playDataStep(playData)) {
        this.room.change({ ownMove: null })
        return
      }
      await pause(clock, askAgainMs)
    }
  }
}

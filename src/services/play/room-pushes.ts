/*
 * Turns the service's pushes into changes of the held room. Depending on the push and the current
 * state, a handler changes the room, ignores the push, or has the room read anew, which is how the
 * record recovers from pushes that were lost or came out of order. Handling starts with `bind` and
 * stops with `unbind`; in between, `isOpen` is asked at every push. The handlers share the room's
 * state, and repeated ends are recognised by the text of the last one.
 */
import type { Clock } from '@/core/clock'
import type { ResultRecord } from '@/core/protocol/result'
import type { CheckPush, GameEndPush, GameStartPush, MovePush, PlayPayload, RoomChatLine, VisitorPush } from '@/core/protocol/room'
import * as routes from '@/core/protocol/routes'
import type { PushName, Pushes } from '@/core/protocol/socket-ops'
import type { PushEvents, SocketClient } from '@/network/connection/socket-client'
import { isSameBoard } from '@/rules/board'
import { parsePosition } from '@/rules/position'
import { usageEventGameSettle } from '@/utils/usage/usage-events'
import { lastLines, normalizeRoomChatMessage } from './chat/room-chat'
import type { HeldRoom } from './held-room'
import { playDataStep, roomPlayStatus } from './play-data'
import { withoutSpectator, withPresence, withSpectator } from './players/room-people'
import { sameId } from './players/room-player'
import { mergeChessMovePush } from './room-move'

interface RoomPushesOptions {
  clock: Clock
  client: Pick<SocketClient, 'on'>
  getUid(): number | null
  countOppUnread?(): boolean
  track(event: typeof usageEventGameSettle): void
  isOpen(): boolean
  /** Reads the room anew, from now on. */
  reread(): Promise<unknown>
  close(reason: 'closeRoom' | 'kickRoomGone'): void
  /** Enters the room again, to watch. */
  watch(): Promise<ResultRecord>
}

/** What the service tells a room. One move that follows is played; whatever doesn't fit is a reason to read the room anew. */
export class RoomPushes {
  private readonly room: HeldRoom
  private readonly options: RoomPushesOptions
  private subscriptions: (() => void)[] = []
  private lastEnd = ''

  constructor(room: HeldRoom, options: RoomPushesOptions) {
    this.room = room
    this.options = options
  }

  bind(): void {
    // Bound twice, the room would handle a push twice: a chat line would appear and be counted two
    // times.
    if (this.subscriptions.length > 0) return
    const { room } = this
    this.subscriptions = [
      this.hear(routes.pushGameStart, (data) => this.startGame(data)),
      this.hear(routes.pushResetRoom, (data) => this.resetRoom(data)),
      this.hear(routes.pushChessMove, (data) => this.playMove(data)),
      this.hear(routes.pushCheck, (data) => this.compare(data)),
      this.hear(routes.pushGameEnd, (data) => this.endGame(data)),
      this.hear(routes.pushUserChat, (data) => this.addLine(data)),
      this.on(routes.pushUndoChess, () => void this.options.reread()),
      this.on(routes.pushUpdateRoom, () => void this.options.reread()),
      this.on(routes.pushChangeCreator, ({ message }) => {
        room.notice(message || '由于房主离开，您成为该房间的房主')
        void this.options.reread()
      }),
      this.on(routes.pushCloseRoom, ({ message }) => this.closeRoom(message || '房间已解散')),
      this.on(routes.pushKickRoom, ({ message }) => void this.leaveSeat(message || '您已被请出座位，转为旁观')),
      this.hear(routes.pushUserOutLine, (data) => room.change(withPresence(room.state, data, false))),
      this.hear(routes.pushUserInLine, (data) => room.change(withPresence(room.state, data, true))),
      this.hear(routes.pushUserEnter, (data) => this.countVisitor(data, withSpectator)),
      this.hear(routes.pushLeaveRoom, (data) => this.countVisitor(data, withoutSpectator)),
    ]
  }

  unbind(): void {
    // `splice(0)` empties the list, so a later `bind` subscribes again and a second `unbind` does
    // nothing.
    for (const stop of this.subscriptions.splice(0)) stop()
  }

  /** Errors bring no news of the room. */
  private on<N extends PushName>(name: N, handle: (push: PushEvents[N]) => void): () => void {
    return this.options.client.on(name, (push) => {
      // A push without `errno` counts as good.
      if (this.options.isOpen() && Number(push.errno ?? 0) === 0) handle(push)
    })
  }

  private hear<N extends PushName>(name: N, handle: (data: Pushes[N]) => void): () => void {
    return this.on(name, ({ data }) => {
      if (data) handle(data)
    })
  }

  private startGame(payload: GameStartPush): void {
    const { playData, gameOver, roomID } = this.room.state
    if (!sameId(payload.roomID, roomID)) return
    // Heard in the middle of a game it may be an old one.
    if (!gameOver && (playDataStep(playData) ?? 0) > 0) void this.options.reread()
    else this.room.adopt(payload, { gameOver: null })
  }

  private resetRoom(payload: PlayPayload): void {
    // Replaces the record even in the middle of a game, where a start push leads to a reread.
    this.room.adopt(payload, { gameOver: null })
  }

  private playMove(push: MovePush): void {
    const { playData, gameOver } = this.room.state
    // A finished game takes no more moves; if its last one is missing, the reread in `endGame` has
    // to bring it.
    if (gameOver) return
    const merged = mergeChessMovePush(playData, push)
    // The user's own move is confirmed here too: when the record goes from step 12 to 13,
    // `changedRoom` drops the own move of step 12.
    if (merged === 'gap') void this.options.reread()
    else if (merged !== 'duplicate') this.room.change({ playData: merged })
  }

  private compare(push: CheckPush): void {
    const { playData, gameOver, ownMove } = this.room.state
    // While an own move waits, the report may already contain it: 13 told against 12 held would
    // cause a needless reread.
    if (!playData || gameOver || ownMove) return
    const isSame =
      playData.position !== null && isSameBoard(parsePosition(push.map).board, playData.position.board) &&
      push.movesIndex === playDataStep(playData) &&
      push.current_user === playData.current_user
    // The new times object makes `changedRoom` set the clocks by the service's report; the
    // position stays as it is.
    if (isSame) this.room.change({ playData: { ...playData, player_times: push.player_times } })
    else void this.options.reread()
  }

  /** Whoever was away for a moment is told the last end again, though he may have gone on to another room. */
  private endGame(raw: GameEndPush): void {
    const { roomID } = this.room.state
    // An end that names no room is taken to be for this one.
    if (!sameId(raw.roomID ?? roomID, roomID)) return
    const end = JSON.stringify(raw)
    // The same text is a repeat only while no clock runs here. During a running game it counts as
    // a new end, since `lastEnd` isn't cleared when a game starts.
    if (end === this.lastEnd && this.room.state.currentUser === null) return
    this.lastEnd = end
    this.options.track(usageEventGameSettle)
    // Ended after 41 steps with 40 held, the record lacks the last move: the end is shown at once,
    // and the reread follows. With equal steps, an own move still waiting was not part of the game
    // and leaves the board.
    const isComplete = raw.steps === playDataStep(this.room.state.playData)
    this.room.change({ gameOver: { raw, ts: this.options.clock.now() }, ...(isComplete && { ownMove: null }) })
    if (!isComplete) void this.options.reread()
  }

  private addLine(line: RoomChatLine): void {
    const { chatMessages, chatUnread } = this.room.state
    const message = normalizeRoomChatMessage(line, this.options.clock.now())
    // Without `countOppUnread` the lines of others count; only an explicit false keeps them from
    // it.
    const isUnread = !sameId(message.uid, this.options.getUid()) && this.options.countOppUnread?.() !== false
    this.room.change({ chatMessages: lastLines([...chatMessages, message]), chatUnread: chatUnread + (isUnread ? 1 : 0) })
    this.room.events.emit('chat', message)
  }

  private closeRoom(error: string): void {
    this.room.change({ error })
    this.room.notice(error)
    this.options.close('closeRoom')
  }

  private async leaveSeat(message: string): Promise<void> {
    this.room.notice(message)
    const { errno, message: refusal } = await this.options.watch()
    // The room may have been closed while the answer was awaited; then the refusal must not change
    // or close anything.
    if (errno === 0 || !this.options.isOpen()) return
    this.room.change({ error: refusal || '房间已解散' })
    this.options.close('kickRoomGone')
  }

  /** Who sits where, the service tells; a running game isn't read anew for people who come and go. */
  private countVisitor(visitor: VisitorPush, count: typeof withSpectator): void {
    const { state } = this.room
    // Role 3 is a spectator, who only changes the count and list. Anyone else concerns the seats,
    // which are read anew while the room waits for its game.
    if (visitor.role === 3) this.room.change(count(state, visitor))
    else if (state.playData && roomPlayStatus(state.playData) === 'waiting') void this.options.reread()
  }
}

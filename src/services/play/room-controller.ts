import type { Clock } from '@/core/clock'
import type { Handler } from '@/core/event-emitter'
import { errnoAlreadyInRoom, localFailureErrno, roomGoneErrnos } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { JoinRoom, PlayPayload, VoteType } from '@/core/protocol/room'
import { pushVoteApply } from '@/core/protocol/routes'
import { netLog } from '@/network/connection/net-log'
import type { PushEvents, SocketClient } from '@/network/connection/socket-client'
import type { RoomService } from '@/network/play/room-service'
import { toUserErrorText } from '@/network/user-error-text'
import type { Side } from '@/rules/board'
import type { MovePoints } from '@/rules/move-text'
import { usageEventRoomEnterFail, type usageEventGameSettle } from '@/utils/usage/usage-events'
import type { UsageFields } from '@/utils/usage/usage-tracker'
import { HeldRoom } from './held-room'
import { OwnMoves } from './own-moves'
import { normalizePlayPayload, playDataStep, roomPlayStatus, type HeldPlayData, type RoomReply } from './play-data'
import { sameId } from './players/room-player'
import { roomModeOf, roomTypeFriend } from './room-mode'
import { RoomPushes } from './room-pushes'
import type { RoomEvents, RoomState } from './room-state'
import { RoomDeparture } from './ways/room-departure'

export interface RoomControllerOptions {
  clock: Clock
  rooms: Pick<
    RoomService,
    'joinRoom' | 'getPlayData' | 'leaveRoom' | 'chessMove' | 'vote' | 'voteApply' | 'userChat' | 'forbidUser'
  >
  client: Pick<SocketClient, 'on'>
  getUid(): number | null
  /** What the service's clock shows. */
  serviceNow(): number
  /** Remembers that the user has left, so that nobody offers him the room again. */
  markRoomLeft(roomID: string): void
  /** Nothing is heard where something should be: a dead connection is replaced. */
  probeConnection(): void
  /** False: lines of others don't count as unread. */
  countOppUnread?(): boolean
  track(event: typeof usageEventRoomEnterFail | typeof usageEventGameSettle, fields?: UsageFields): void
}

export interface EnterRoom extends Omit<JoinRoom, 'roomID'> {
  roomID: string
  /** The side that the user expects to play. */
  sideHint?: Side | ''
  /** The service has seated the user already. */
  skipJoinRoom?: boolean
}

const wrongAnswers = 2
const endPushLimitMs = 1500
const gameOverText = '对局已结束'

/**
 * One online room for one page, in step with the service whatever the line does.
 *
 * The page binds it, enters, shows each state and, at its end, leaves and unbinds. `position`, `lastMove` and `mover` of
 * the state are, with `play`, the game for the board. The page reads the room anew (`syncPlayData`) when the connection is
 * back, when it is shown again and after a long silence; no result means that nothing is known yet. It goes when it hears
 * "roomExit".
 */
export class RoomController {
  private readonly options: RoomControllerOptions
  private readonly room: HeldRoom
  private readonly departure: RoomDeparture
  private readonly moves: OwnMoves
  private readonly pushes: RoomPushes
  private isBound = false
  private hasExited = false
  private entry: Promise<RoomReply> | null = null
  /** Answers to what was asked before the room was entered anew are none for it. */
  private entryNumber = 0
  private reading: Promise<RoomReply | null> | null = null
  private staleAnswers = 0

  constructor(options: RoomControllerOptions) {
    const { clock, rooms, markRoomLeft, probeConnection } = options
    const isOpen = () => this.isOpen()
    const reread = () => this.reread()
    this.options = options
    this.room = new HeldRoom(options)
    this.departure = new RoomDeparture({ clock, rooms, markRoomLeft, roomID: () => this.room.state.roomID })
    this.moves = new OwnMoves(this.room, { clock, rooms, isOpen, reread, probeConnection })
    this.pushes = new RoomPushes(this.room, {
      ...options,
      isOpen,
      reread,
      close: (reason) => this.close(reason),
      watch: () => this.enterRoom({ roomID: this.room.state.roomID, role: 3, byCreator: 1 }),
    })
  }

  getState(): RoomState {
    return this.room.state
  }

  on<K extends keyof RoomEvents>(name: K, handler: Handler<RoomEvents[K]>): () => void {
    return this.room.events.on(name, handler)
  }

  /** The opponent's request for a take-back or a draw, or his answer. */
  onVoteApply(handler: Handler<PushEvents[typeof pushVoteApply]>): () => void {
    return this.options.client.on(pushVoteApply, (push) => {
      if (this.isOpen()) handler(push)
    })
  }

  bind(): void {
    this.isBound = true
    this.pushes.bind()
  }

  /** Whatever still arrives changes nothing. */
  unbind(): void {
    this.isBound = false
    this.pushes.unbind()
  }

  /** Whoever has been entering already gets the answer of the newest entry. */
  async enterRoom(args: EnterRoom): Promise<RoomReply> {
    this.entry = this.enter(args, ++this.entryNumber)
    for (;;) {
      const entry: Promise<RoomReply> = this.entry
      const reply = await entry
      if (entry === this.entry) return reply
    }
  }

  /** Callers that come while it asks get the same answer; null without one. */
  syncPlayData(): Promise<RoomReply | null> {
    this.reading ??= this.readPlayData().finally(() => {
      this.reading = null
    })
    return this.reading
  }

  /** False at once when the user may not move. The move stands on the board until the service refuses it. */
  play(move: MovePoints): boolean {
    return this.isOpen() && this.moves.play(move)
  }

  /** Nothing is sent twice. With `skipExitEvent` the page goes by itself. */
  async leaveRoom({ skipExitEvent = false } = {}): Promise<ResultRecord> {
    const reply = await this.departure.leave()
    if (this.departure.isLeft && !skipExitEvent) this.exit('leave')
    return reply
  }

  /** The service has already put the user into another room. */
  markLeftSilently(): void {
    this.departure.isLeft = true
  }

  /** From the seat to the watchers. */
  standUp(): Promise<RoomReply> {
    return this.changePlace({ role: 3 })
  }

  /** From the watchers to a free seat. */
  joinPlay(): Promise<RoomReply> {
    return this.changePlace({})
  }

  /** When the user has closed the result: a friend room waits for its next game. */
  async closeResult(): Promise<RoomReply | null> {
    const { gameOver } = this.room.state
    const reply = await this.reread()
    if (reply && succeeded(reply) && this.room.state.gameOver === gameOver) this.room.change({ gameOver: null })
    return reply
  }

  voteRequest(type: VoteType): Promise<ResultRecord> {
    return this.options.rooms.vote({ type })
  }

  voteApplyResponse(type: VoteType, agree: boolean): Promise<ResultRecord> {
    return this.options.rooms.voteApply({ type, agree })
  }

  /** `name`: of the ready phrase or emoji that is sent. */
  async sendRoomChat(content: string, name = ''): Promise<ResultRecord> {
    if (!content.trim()) return { errno: localFailureErrno, message: '消息为空', data: null }
    return this.options.rooms.userChat({ content, name })
  }

  /** Mutes somebody in the room's chat, or lets him speak again; -1 is everybody who watches. */
  forbidUser(forbiddenUid: number): Promise<ResultRecord<{ isForbidden: boolean }>> {
    return this.options.rooms.forbidUser({ forbiddenUid })
  }

  markChatRead(): void {
    this.room.change({ chatUnread: 0 })
  }

  private isOpen(): boolean {
    return this.isBound && !this.departure.isLeft
  }

  private async enter({ roomID, sideHint = '', skipJoinRoom, ...join }: EnterRoom, number: number): Promise<RoomReply> {
    const isNewest = () => this.isBound && number === this.entryNumber
    this.staleAnswers = 0
    this.room.change({ loading: true, error: '', roomID, sideHint })
    try {
      const joined = skipJoinRoom ? null : await this.join(roomID, join, isNewest)
      if (joined || !isNewest()) return joined ?? failure('')
      const reply = await this.reread()
      if (isNewest() && !(reply && succeeded(reply))) this.trackFailure(reply?.errno, reply?.message || '同步局面失败', 'playdata')
      return reply ?? failure('同步局面失败')
    } catch (error) {
      const text = toUserErrorText(error)
      if (isNewest()) this.fail(localFailureErrno, text, 'net')
      return failure(text)
    } finally {
      if (isNewest()) this.room.change({ loading: false })
    }
  }

  /** Null when the service has let the user in and told nothing of the room. */
  private async join(roomID: string, { role, byCreator, password }: Omit<JoinRoom, 'roomID'>, isNewest: () => boolean): Promise<RoomReply | null> {
    const reply = await this.options.rooms.joinRoom({
      roomID: Number(roomID),
      ...(role && { role }),
      ...(byCreator && { byCreator }),
      ...(password?.trim() && { password: password.trim() }),
    })
    if (!isNewest()) return reply
    // Whoever sits there already comes back to his seat by reading the room.
    if (succeeded(reply) ? !reply.data?.playData : Number(reply.errno) === errnoAlreadyInRoom && reply.data?.playData) return null
    if (succeeded(reply)) {
      this.adoptFresh(reply.data)
      return reply
    }
    this.fail(reply.errno, reply.message || '进房失败', 'join')
    return reply
  }

  private fail(code: number, error: string, stage: string): void {
    this.room.change({ error })
    this.trackFailure(code, error, stage)
  }

  private trackFailure(code = localFailureErrno, msg: string, stage: string): void {
    this.options.track(usageEventRoomEnterFail, { code, msg, stage })
  }

  private async changePlace(join: Pick<JoinRoom, 'role'>): Promise<RoomReply> {
    const { roomID } = this.room.state
    // Between the two the user is in no room, which is no reason to go.
    this.room.change({ loading: true })
    try {
      await this.options.rooms.leaveRoom({ roomID: Number(roomID) || roomID })
    } catch (error) {
      this.room.change({ loading: false })
      throw error
    }
    return this.enterRoom({ roomID, byCreator: 1, ...join })
  }

  /** What has been asked already may not know what has just happened: its answer is awaited, then asked anew. */
  private async reread(): Promise<RoomReply | null> {
    await this.reading
    return this.syncPlayData()
  }

  private async readPlayData(): Promise<RoomReply | null> {
    const { entryNumber } = this
    const before = progressOf(this.room.state.playData)
    const reply = await this.options.rooms.getPlayData({ here: 1 }).catch(() => null)
    if (!reply) this.options.probeConnection()
    if (!reply || !this.isOpen() || entryNumber !== this.entryNumber) return reply
    const { loading, playData: held, roomID } = this.room.state
    const room = succeeded(reply) ? normalizePlayPayload(reply.data)?.roomID : null
    const isGone = room ? !sameId(room, roomID) : roomGoneErrnos.includes(Number(reply.errno))
    if (isGone && held && !loading) this.loseRoom()
    else if (succeeded(reply) && !this.isStale(reply.data, before)) this.adoptFresh(reply.data)
    return reply
  }

  /** An answer that a push has overtaken is asked again, but not for ever. */
  private isStale(payload: PlayPayload | null, before: Progress): boolean {
    const now = progressOf(this.room.state.playData)
    const told = progressOf(normalizePlayPayload(payload))
    const differs = told !== null && now !== null && told !== now
    const isOvertaken = before !== null && before !== now
    if (!differs || !(isOvertaken || this.staleAnswers > 0) || this.staleAnswers >= wrongAnswers) {
      this.staleAnswers = 0
      return false
    }
    this.staleAnswers++
    netLog('[room] 丢弃过期对账响应', { before, now, told, count: `${this.staleAnswers}/${wrongAnswers}` })
    void this.reread()
    return true
  }

  private adoptFresh(payload: PlayPayload | null): void {
    this.room.adopt(payload)
    if (this.hasMissedEnd()) {
      this.options.clock.after(endPushLimitMs, () => {
        if (this.isOpen() && this.hasMissedEnd()) this.loseRoom()
      })
    }
  }

  /** A game that isn't played among friends has one end; without its push there is nothing more to see. */
  private hasMissedEnd(): boolean {
    const { playData, gameOver } = this.room.state
    if (!playData || gameOver) return false
    return roomModeOf(playData.roomType) !== roomTypeFriend && roomPlayStatus(playData) === 'waiting'
  }

  private loseRoom(): void {
    if (this.room.state.gameOver) return
    this.departure.markLeft()
    this.room.notice(gameOverText)
    this.exit('roomGone')
  }

  private close(reason: RoomEvents['roomExit']['reason']): void {
    this.departure.markLeft()
    this.exit(reason)
  }

  private exit(reason: RoomEvents['roomExit']['reason']): void {
    if (this.hasExited) return
    this.hasExited = true
    this.room.events.emit('roomExit', { reason })
  }
}

/** How far a game is; null when nobody can tell. */
type Progress = number | 'waiting' | null

function progressOf(playData: HeldPlayData | null): Progress {
  return playData && roomPlayStatus(playData) === 'waiting' ? 'waiting' : playDataStep(playData)
}

function failure(message: string): RoomReply {
  return { errno: localFailureErrno, message, data: null }
}

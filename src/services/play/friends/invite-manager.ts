import type { Clock } from '@/core/clock'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { errnoInviteState, localFailureErrno } from '@/core/protocol/errno'
import { messageTypes, type ChatRow } from '@/core/protocol/chat'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { InvitePush, MatchedPush } from '@/core/protocol/room'
import { pushChatMessage, pushInvitePlay, pushMatchTable } from '@/core/protocol/routes'
import { parseShareCard, resolveShareCardPath } from '@/core/protocol/share-card'
import { words } from '@/core/protocol/words'
import type { SocketClient } from '@/network/connection/socket-client'
import type { RoomService } from '@/network/play/room-service'
import { toUserErrorText } from '@/network/user-error-text'
import { resolveMediaUrl } from '@/utils/pictures/media-url'
import { sideOfRole, unwrapRoomReply } from '../play-data'
import { sameId } from '../players/room-player'
import { roomModeOf, roomTypeFriend } from '../room-mode'
import { activeRoomUrl, type ActiveRoomStatus } from '../ways/active-room'
import { roomUrl } from '../ways/room-args'

const roomLimitMs = { sender: 10_000, acceptor: 5000 }
type Origin = keyof typeof roomLimitMs

/** A card has so long to claim a challenge. */
const claimMs = 120
const shownMs = { challenge: 4500, room: 20_000 }
const waitText = '正在等待约战结果...'

/** A challenge, or an invitation to a room, as its card shows it; one without a uid hides the card. */
export interface IncomingInvite {
  uid: string
  nickname: string
  avatar: string
  countdownMs: number
  /** Of an invitation, which stays in the chat. */
  room?: { id: string; url: string }
}

/** While the user waits for the answer to his challenge. */
export interface InviteWaitState {
  visible: boolean
  text: string
}

interface InviteManagerOptions {
  clock: Clock
  rooms: Pick<RoomService, 'invitePlay' | 'invitePlayApply'>
  client: Pick<SocketClient, 'on'>
  ensureConnected(): Promise<void>
  forceReconnect(): void
  getUid(): number | null
  checkActiveRoom(): Promise<ActiveRoomStatus>
  navigateToRoom(url: string): void
  openRoom(url: string): void
  /** The user plays, or is in that room already. */
  isBusy(roomID: string): boolean
  findPerson(uid: number): Promise<{ nickname: string; avatar: string } | null>
  notice(text: string): void
  /** Asks on a page that has no card for challenges, until the signal takes the question back. */
  fallbackInvite(invite: IncomingInvite, signal: AbortSignal): Promise<boolean>
}

const noInvite: IncomingInvite = { uid: '', nickname: '', avatar: '', countdownMs: 0 }

/**
 * Challenges, sent and received, whatever page is open. A page's card listens to "incoming", claims what it shows while
 * its page is on top, and replies; a page's overlay shows the "wait".
 */
export class InviteManager {
  private readonly options: InviteManagerOptions
  private readonly events = new EventEmitter<{ incoming: IncomingInvite; wait: InviteWaitState }>()
  private wait: InviteWaitState = { visible: false, text: '' }
  /** Ends the wait for a room; null while none is expected. */
  private stopWaiting: (() => void) | null = null
  /** A challenge is being sent or accepted. */
  private isBusy = false
  private isClaimed = false
  /** Ends the question about the newest challenge. */
  private withdraw = () => {}

  constructor(options: InviteManagerOptions) {
    this.options = options
  }

  install(): void {
    this.options.client.on(pushInvitePlay, (push) => this.hear(push))
    this.options.client.on(pushChatMessage, ({ data }) => void this.hearMessage(data))
  }

  onIncoming(handler: Handler<IncomingInvite>): () => void {
    return this.events.on('incoming', handler)
  }

  onWaitChange(handler: Handler<InviteWaitState>): () => void {
    return this.events.on('wait', handler)
  }

  getWaitState(): InviteWaitState {
    return this.wait
  }

  /** For a card, at once when it hears of a challenge. */
  claimIncoming(): void {
    this.isClaimed = true
  }

  async sendInvite(uid: string | number): Promise<ResultRecord> {
    const { rooms, notice, forceReconnect } = this.options
    if (this.isBusy || this.stopWaiting || this.wait.visible) {
      notice('已有约战进行中，请稍候')
      return failure('已有约战在等待结果')
    }
    const reply = await this.askArmed('sender', () => rooms.invitePlay({ inviteUid: Number(uid) }))
    if (succeeded(reply)) {
      // The room may have come before the answer.
      if (this.stopWaiting) this.setWait(true)
    } else if (isState(reply, words.challengeRunning)) {
      notice('约战状态异常，正在重连恢复，请稍后重试')
      forceReconnect()
    } else notice(reply.message || '约战发起失败')
    return reply
  }

  async answer({ uid, room }: IncomingInvite, agree: boolean): Promise<void> {
    if (!room) return this.reply(uid, agree)
    if (agree) this.options.openRoom(room.url)
  }

  async reply(uid: string | number, agree: boolean): Promise<void> {
    const { rooms, notice } = this.options
    const answer = () => rooms.invitePlayApply({ inviteUid: Number(uid), agree })
    if (agree && (this.isBusy || this.stopWaiting)) return
    const reply = await (agree ? this.askArmed('acceptor', answer) : answer().catch(() => null))
    if (!reply || succeeded(reply)) return
    if (isState(reply, words.challengeMissing)) notice('战书已过期')
    else if (agree) notice(reply.message || '应战失败')
  }

  /** The room may come before the answer, so it is expected from the question on. */
  private async askArmed(origin: Origin, ask: () => Promise<ResultRecord>): Promise<ResultRecord> {
    this.isBusy = true
    try {
      await this.options.ensureConnected()
      this.arm(origin)
      const reply = await ask()
      if (!succeeded(reply)) this.disarm()
      return reply
    } catch (error) {
      this.disarm()
      return failure(toUserErrorText(error))
    } finally {
      this.isBusy = false
    }
  }

  private hear({ errno, message, data }: ResultRecord<InvitePush>): void {
    const { notice } = this.options
    if (Number(errno ?? 0) !== 0) {
      this.setWait(false)
      if (message) notice(message)
    } else if (data && 'result' in data) {
      this.setWait(false)
      if (String(data.agree) === 'true') return
      this.disarm()
      notice(message || '对方拒绝了你的约战请求')
    } else if (data?.uid && !this.wait.visible) this.offer(data, { countdownMs: shownMs.challenge })
  }

  /** The card of a friend room is an invitation to it. */
  private async hearMessage(message: ChatRow | null): Promise<void> {
    const card = message?.type === messageTypes.card ? parseShareCard(message.content) : null
    const url = card?.kind === 'room' && card.extra?.mode === roomTypeFriend ? resolveShareCardPath(card) : null
    if (!message || !card || !url || this.options.isBusy(card.id)) return
    const person = await this.options.findPerson(message.uid1).catch(() => null)
    if (this.options.isBusy(card.id) || this.wait.visible) return
    this.offer({ nickname: '', avatar: '', ...person, uid: message.uid1 }, { countdownMs: shownMs.room, room: { id: card.id, url } })
  }

  private offer(
    { uid, nickname, avatar }: Extract<InvitePush, { uid: number }>, facts: Pick<IncomingInvite, 'countdownMs' | 'room'>,
  ): void {
    const invite: IncomingInvite = { uid: String(uid), nickname: nickname ?? '', avatar: resolveMediaUrl(avatar), ...facts }
    this.isClaimed = false
    this.withdraw()
    this.events.emit('incoming', invite)
    this.options.clock.after(claimMs, () => {
      if (!this.isClaimed) void this.ask(invite)
    })
  }

  private async ask(invite: IncomingInvite): Promise<void> {
    const { clock, fallbackInvite } = this.options
    const question = new AbortController()
    this.withdraw = () => question.abort()
    const stopLapse = clock.after(invite.countdownMs, this.withdraw)
    const agrees = await fallbackInvite(invite, question.signal)
    stopLapse()
    if (!question.signal.aborted) void this.answer(invite, agrees)
  }

  private arm(origin: Origin): void {
    const { clock, client } = this.options
    this.disarm()
    const stopListening = client.on(pushMatchTable, (push) => {
      const room = unwrapRoomReply(push)
      // A search may find its opponent meanwhile; that is no answer to a challenge.
      if (room && roomModeOf(room.roomType) === roomTypeFriend) this.enter(room)
    })
    const stopTimer = clock.after(roomLimitMs[origin], () => void this.recheck(origin))
    this.stopWaiting = () => {
      stopListening()
      stopTimer()
    }
  }

  private disarm(): void {
    this.stopWaiting?.()
    this.stopWaiting = null
  }

  private enter(room: MatchedPush): void {
    this.disarm()
    this.setWait(false)
    this.withdraw()
    this.events.emit('incoming', noInvite)
    const side = sideOfRole(room.players.find(({ uid }) => sameId(uid, this.options.getUid()))?.role)
    this.options.navigateToRoom(roomUrl({ mode: roomTypeFriend, roomID: String(room.roomID), seated: '1', ...(side && { side }) }))
  }

  /** Nothing was heard: the room may be there all the same. */
  private async recheck(origin: Origin): Promise<void> {
    const { checkActiveRoom, notice, navigateToRoom } = this.options
    this.disarm()
    this.setWait(false)
    const room = await checkActiveRoom()
    if (room.status === 'playing' || room.status === 'waiting') {
      notice('对局已开始')
      navigateToRoom(activeRoomUrl(room))
    } else if (origin === 'acceptor') notice('成局失败，请重试')
  }

  private setWait(visible: boolean): void {
    if (visible === this.wait.visible) return
    this.wait = { visible, text: visible ? waitText : '' }
    this.events.emit('wait', this.wait)
  }
}

function isState({ errno, message }: ResultRecord, word: string): boolean {
  return Number(errno) === errnoInviteState && message.includes(word)
}

function failure(message: string): ResultRecord {
  return { errno: localFailureErrno, message, data: null }
}

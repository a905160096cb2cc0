import { EventEmitter, type Handler } from '@/core/event-emitter'
import { Newest } from '@/core/late'
import type { TimeRule } from '@/core/protocol/game-rules'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { Matched, MatchedPush, MatchRequest, TableRow } from '@/core/protocol/room'
import { pushMatchTable } from '@/core/protocol/routes'
import type { SocketClient } from '@/network/connection/socket-client'
import type { MatchService } from '@/network/play/match-service'
import { toUserErrorText } from '@/network/user-error-text'
import { defaultMatchTimeRule } from '../clock/time-rule'
import { unwrapRoomReply } from '../play-data'
import { roomModeOf, roomTypeFriend, roomTypeLevel, roomTypeRated, type RoomMode } from '../room-mode'

export interface MatchState {
  /** The list of games is loading. */
  loading: boolean
  /** An opponent is looked for. */
  matching: boolean
  error: string
  tables: readonly TableRow[]
}

/** A room that has been found: the user sits in it already. */
export type FoundRoom = Pick<MatchedPush, 'roomID' | 'side' | 'seated'>

interface MatchControllerOptions {
  match: Pick<MatchService, 'getTableList' | 'matchTable' | 'cancelGame'>
  client: Pick<SocketClient, 'on'>
  ensureConnected(): Promise<void>
  subscribeResumed(handler: () => void): () => void
  onMatched(room: FoundRoom): void
}

interface MatchKind {
  type: MatchRequest['type']
  title: string
  /** Whose rule and grade count: those of games against the computer, or against people. */
  ruleType: MatchRequest['type']
  /** The service may call the room an AI room all the same. */
  writeRated: boolean
  /** The opponent comes later; else he is there with the answer. */
  viaPush: boolean
}

const rated: MatchKind = { type: 'qlcp', ruleType: 'qlcp', title: '棋力测评', writeRated: true, viaPush: true }
const level: MatchKind = { type: 'AI', ruleType: 'AI', title: '华山论剑', writeRated: false, viaPush: false }

export const matchKinds: Readonly<Record<RoomMode, MatchKind>> = {
  [roomTypeRated]: rated,
  [roomTypeLevel]: level,
  [roomTypeFriend]: rated,
}

export interface MatchArgs {
  type?: MatchRequest['type']
  time_rule?: Partial<TimeRule>
}

export function buildMatchTableRequest({ type = 'qlcp', time_rule }: MatchArgs): MatchRequest {
  return { game_id: 'xiangqi', type, playercount: 2, extend_createsetting: { time_rule: { ...defaultMatchTimeRule, ...time_rule } } }
}

type MatchReply = ResultRecord<Matched | null>

/** Looks for an opponent, and lists the games that can be watched. */
export class MatchController {
  private readonly options: MatchControllerOptions
  private readonly events = new EventEmitter<{ state: MatchState }>()
  private readonly searches = new Newest()
  private readonly lists = new Newest()
  private subscriptions: (() => void)[] = []
  private state: MatchState = { loading: false, matching: false, error: '', tables: [] }
  private search: MatchRequest | null = null
  /** The service may be looking, whatever is shown: a request without an answer has perhaps arrived. */
  private isExpecting = false

  constructor(options: MatchControllerOptions) {
    this.options = options
  }

  getState(): MatchState {
    return this.state
  }

  onStateChange(handler: Handler<MatchState>): () => void {
    return this.events.on('state', handler)
  }

  bind(): void {
    if (this.subscriptions.length > 0) return
    const { client, subscribeResumed } = this.options
    this.subscriptions = [
      client.on(pushMatchTable, (push) => {
        const room = unwrapRoomReply(push)
        // The room of a challenge is none that was looked for.
        if (room && roomModeOf(room.roomType) !== roomTypeFriend) this.take(room)
      }),
      subscribeResumed(() => void this.resendMatchAfterResume()),
    ]
  }

  unbind(): void {
    for (const stop of this.subscriptions.splice(0)) stop()
    this.searches.cancel()
    this.search = null
    this.isExpecting = false
  }

  async loadTables(query: { type?: 2 } = {}): Promise<void> {
    const isNewest = this.lists.begin()
    this.change({ loading: true, error: '' })
    const found = await this.listTables(query)
    if (isNewest()) this.change({ loading: false, ...found })
  }

  /** For who has the list before him: a failure changes nothing. */
  async updateTables(query: { type?: 2 } = {}): Promise<void> {
    if (this.state.loading) return
    const isNewest = this.lists.begin()
    const found = await this.listTables(query)
    if (isNewest() && found.tables) this.change({ error: '', ...found })
  }

  private async listTables(query: { type?: 2 }): Promise<Partial<MatchState>> {
    try {
      await this.options.ensureConnected()
      const reply = await this.options.match.getTableList(query)
      if (!succeeded(reply)) return { error: reply.message || '房间列表加载失败' }
      return { tables: Array.isArray(reply.data) ? reply.data : [] }
    } catch (error) {
      return { error: toUserErrorText(error) }
    }
  }

  /** Null without an answer. The opponent comes with the answer or later: `onMatched` tells it either way. */
  async startMatch(args: MatchArgs = {}): Promise<MatchReply | null> {
    this.search = buildMatchTableRequest(args)
    this.change({ matching: true, error: '' })
    return this.send(this.search, (message) => message || '匹配失败', toUserErrorText)
  }

  async cancelMatch(): Promise<ResultRecord | null> {
    this.searches.cancel()
    this.search = null
    try {
      await this.options.ensureConnected()
      const reply = await this.options.match.cancelGame()
      if (succeeded(reply)) this.isExpecting = false
      this.change({ matching: false, error: succeeded(reply) ? '' : reply.message })
      return reply
    } catch (error) {
      this.change({ matching: false, error: toUserErrorText(error) })
      return null
    }
  }

  /** The service has forgotten a search whose connection was lost. */
  private async resendMatchAfterResume(): Promise<void> {
    const failed = () => '重连后重发匹配失败，请重试'
    if (this.state.matching && this.search) await this.send(this.search, failed, failed)
  }

  private async send(search: MatchRequest, refused: (message: string) => string, lost: (error: unknown) => string): Promise<MatchReply | null> {
    const isNewest = this.searches.begin()
    const end = (error: string) => {
      if (isNewest() && this.state.matching) this.change({ matching: false, error })
    }
    try {
      await this.options.ensureConnected()
      if (!isNewest()) return null
      this.isExpecting = true
      const reply = await this.options.match.matchTable(search)
      if (!succeeded(reply)) {
        end(refused(reply.message))
        if (isNewest()) this.isExpecting = false
      } else if (reply.data?.isplaying && reply.data.playData.roomID) this.take(reply.data.playData)
      return reply
    } catch (error) {
      end(lost(error))
      return null
    }
  }

  private take(room: FoundRoom): void {
    if (!this.isExpecting) return
    this.isExpecting = false
    this.search = null
    this.change({ matching: false })
    this.options.onMatched(room)
  }

  private change(change: Partial<MatchState>): void {
    this.state = { ...this.state, ...change }
    this.events.emit('state', this.state)
  }
}

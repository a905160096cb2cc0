import { shallowReactive } from 'vue'
import type { ChatMessageType, ChatPart } from '@/core/protocol/chat'
import type { ResultRecord } from '@/core/protocol/result'
import type { ChatMessage } from '@/network/talk/message-rows'
import { toUserErrorText } from '@/network/user-error-text'

/** One chat as it comes over the line. What gets no answer rejects. */
export interface ChatSource {
  /** Names the chat among all of the user's. */
  readonly name: string
  /** Until the service can be asked, and tells what comes. */
  connect(): Promise<void>
  loadHistory(part: ChatPart): Promise<ChatMessage[]>
  /** A text without a type. What is sent again under the same `sendid` arrives once. */
  send(content: string, type?: ChatMessageType, sendid?: string): Promise<ChatSent>
  onMessage(handler: (message: ChatMessage) => void): () => void
  /** The message is read, and all before it. Groups count nothing. */
  markRead?(messageid: string): Promise<unknown>
}

export interface ChatSent {
  ok: boolean
  message: ChatMessage | null
  /** What the service said. */
  envelope: ResultRecord
}

export interface ChatState {
  /** Oldest first, without a gap up to the newest; replaced as a whole, never changed. */
  messages: readonly ChatMessage[]
  /** There are none before these. */
  finished: boolean
  /** Older ones are on their way. */
  loading: boolean
  /** What came since is being read. */
  recovering: boolean
  /** Why the last read failed, for the user: `retry` does it again. */
  error: string
}

interface ChatSessionOptions {
  source: ChatSource
  /** The line is back after a break. */
  subscribeResumed(handler: () => void): () => void
  /** The service knows that more has been read. */
  onRead?(): void
}

const pageSize = 18
/** Whoever goes back reads on. */
const olderSize = 54
/** After a long break. */
const catchUpSize = 100

/**
 * The messages of an open chat, complete and in the order in which the service got them. Only what follows on the last
 * message is added to the list; anything else means that something was missed, and the service is asked for all that follows.
 * Each answer counts, so even a line that breaks every second gets through.
 */
export class ChatSession {
  readonly state: ChatState = shallowReactive({ messages: [], finished: false, loading: false, recovering: false, error: '' })
  private readonly options: ChatSessionOptions
  /** Up to this message nothing is missing. */
  private last = 0
  private marked = 0
  private running = Promise.resolve()
  /** More may have come since the service was last asked. */
  private stale = false
  private closed = false
  private failed: () => Promise<void> = () => this.sync()
  private subscriptions: (() => void)[] = []

  constructor(options: ChatSessionOptions) {
    this.options = options
  }

  /** Also again, after `close`: what was said meanwhile follows. */
  open(): Promise<void> {
    const { source, subscribeResumed } = this.options
    this.close()
    this.closed = false
    this.subscriptions = [source.onMessage((message) => this.hear(message)), subscribeResumed(() => void this.sync())]
    return this.sync()
  }

  close(): void {
    this.closed = true
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe()
  }

  /** Does again what `error` tells of. */
  retry(): Promise<void> {
    return this.failed()
  }

  /** Reads the newest messages, or those that follow on what is here. */
  sync(): Promise<void> {
    if (this.closed) return Promise.resolve()
    this.stale = true
    if (!this.state.recovering) this.running = this.catchUp()
    return this.running
  }

  private async catchUp(): Promise<void> {
    const { source } = this.options
    Object.assign(this.state, { recovering: true, error: '' })
    try {
      while (this.stale && !this.closed) {
        await source.connect()
        this.stale = false
        const isFirst = this.last === 0
        const psize = isFirst ? pageSize : catchUpSize
        const rows = await source.loadHistory(isFirst ? { psize } : { psize, after: this.last })
        if (this.closed) return
        if (isFirst) this.state.finished = rows.length < psize
        else if (rows.length === psize) this.stale = true
        this.append(rows)
      }
      void this.markRead()
    } catch (error) {
      this.fail(error, () => this.sync())
    } finally {
      this.state.recovering = false
    }
  }

  private fail(error: unknown, again: () => Promise<void>): void {
    this.state.error = toUserErrorText(error)
    this.failed = again
  }

  /** The service has deleted it for the user. */
  remove(messageid: string): void {
    this.state.messages = this.state.messages.filter((message) => message.messageid !== messageid)
  }

  private hear(message: ChatMessage): void {
    this.arrive(message)
    void this.markRead()
  }

  private async markRead(): Promise<void> {
    const { last, options: { source } } = this
    if (!source.markRead || last <= this.marked) return
    try {
      await source.markRead(String(last))
      this.marked = Math.max(this.marked, last)
      this.options.onRead?.()
    } catch {
      // No answer, no line: the catch-up that follows marks it.
    }
  }

  /** Whoever wrote it. */
  arrive(message: ChatMessage): void {
    const id = Number(message.messageid)
    if (id > 0 && id <= this.last) return
    const follows = id > 0 && message.previd <= this.last
    if (follows && !this.state.recovering) this.append([message])
    else void this.sync()
  }

  private append(rows: readonly ChatMessage[]): void {
    const news = rows.filter(({ messageid }) => Number(messageid) > this.last).sort(byNumber)
    if (news.length === 0) return
    this.state.messages = [...this.state.messages, ...news]
    this.last = Number(news.at(-1)?.messageid)
  }

  /** When the user comes to the top. */
  async loadOlder(): Promise<void> {
    const { state } = this
    const [oldest] = state.messages
    if (state.loading || state.finished || !oldest) return
    Object.assign(state, { loading: true, error: '' })
    try {
      const rows = await this.options.source.loadHistory({ psize: olderSize, before: oldest.messageid })
      state.messages = [...rows.sort(byNumber), ...state.messages]
      state.finished = rows.length < olderSize
    } catch (error) {
      this.fail(error, () => this.loadOlder())
    } finally {
      state.loading = false
    }
  }
}

function byNumber(a: ChatMessage, b: ChatMessage): number {
  return Number(a.messageid) - Number(b.messageid)
}

import type { ChatMessageType, ChatPart } from '@/core/protocol/chat'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import { dataOf } from '@/network/api-reply'
import { rowsOf } from '@/network/list-page'
import { normalizeChatMessage, type ChatMessage } from '@/network/message-rows'
import type { SendMessage } from '@/network/send-message'
import type { SocketClient } from '@/network/socket-client'
import { randomText } from '@/utils/random-text'
import type { ChatSent, ChatSource } from './chat-session'

interface PrivateChatOptions {
  sendMessage: SendMessage
  client: Pick<SocketClient, 'on'>
  ensureConnected(): Promise<void>
}

interface Draft {
  type: ChatMessageType
  content: string
  sendid: string
}

/** What the user and one friend write to each other. */
export class PrivateChatController implements ChatSource {
  private readonly options: PrivateChatOptions
  private readonly friendid: string
  /** Nobody knows whether it has arrived. */
  private unanswered: Draft | null = null

  constructor(friendid: string, options: PrivateChatOptions) {
    this.friendid = friendid
    this.options = options
  }

  connect(): Promise<void> {
    return this.options.ensureConnected()
  }

  async loadHistory(part: ChatPart): Promise<ChatMessage[]> {
    const reply = await this.options.sendMessage(routes.routeGetChatMessage, { friendid: this.friendid, page: 1, ...part })
    if (!succeeded(reply)) throw new Error(reply.message || '消息加载失败，请重试')
    return rowsOf(reply).map(normalizeChatMessage)
  }

  /** Tries once more on a line that is back; the same message, sent again after all, arrives once. */
  async send(content: string, type: ChatMessageType = 1): Promise<ChatSent> {
    const known = this.unanswered?.content === content && this.unanswered.type === type ? this.unanswered : null
    const draft = known ?? { type, content, sendid: randomText(16) }
    this.unanswered = draft
    const ask = () => this.options.sendMessage(routes.routeSendChatMessage, { ...draft, friendid: this.friendid })
    const envelope = await ask().catch(() => this.connect().then(ask))
    this.unanswered = null
    const ok = succeeded(envelope)
    return { ok, message: ok ? normalizeChatMessage(dataOf(envelope)) : null, envelope }
  }

  onMessage(handler: (message: ChatMessage) => void): () => void {
    return this.options.client.on(routes.pushChatMessage, (push) => {
      const message = normalizeChatMessage(dataOf(push))
      if (message.uid === this.friendid) handler(message)
    })
  }

  markRead(messageid: string): Promise<unknown> {
    return this.options.sendMessage(routes.routeUpdateMessageStatus, { messageid })
  }
}

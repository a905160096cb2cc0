/*
 * Connects a ChatSession to the chat with one friend, over the app's socket. There is nothing to
 * join, so being connected is enough before history is read. Pushes of all private chats come on
 * one route and are filtered by sender. Unlike the group's, this source has `markRead`, so the
 * session reports how far the user has read.
 */
import type { ChatPart } from '@/core/protocol/chat'
import * as routes from '@/core/protocol/routes'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import type { SocketClient } from '@/network/connection/socket-client'
import { allRowsOf } from '@/network/list-page'
import { normalizeChatMessage, type ChatMessage } from '@/network/talk/message-rows'
import { formatChatName } from './chat-name'
import { createChatSender } from './chat-sender'
import type { ChatSource } from './chat-session'

interface PrivateChatOptions {
  sendMessage: SendMessage
  client: Pick<SocketClient, 'on'>
  ensureConnected(): Promise<void>
}

/** What the user and one friend write to each other. */
export class PrivateChatController implements ChatSource {
  private readonly options: PrivateChatOptions
  private readonly friendid: string
  readonly name: string
  readonly send: ChatSource['send']

  constructor(friendid: string, options: PrivateChatOptions) {
    this.friendid = friendid
    this.name = formatChatName({ type: 'user', channel: friendid })
    this.options = options
    this.send = createChatSender({
      ...options,
      ask: (draft) => options.sendMessage(routes.routeSendChatMessage, { ...draft, friendid }),
      read: normalizeChatMessage,
    })
  }

  connect(): Promise<void> {
    return this.options.ensureConnected()
  }

  async loadHistory(part: ChatPart): Promise<ChatMessage[]> {
    // The page stays 1, since `before` or `after` from the part sets the place in the history.
    const reply = await this.options.sendMessage(routes.routeGetChatMessage, { friendid: this.friendid, page: 1, ...part })
    return allRowsOf(reply, '消息加载失败，请重试').map(normalizeChatMessage)
  }

  onMessage(handler: (message: ChatMessage) => void): () => void {
    return this.options.client.on(routes.pushChatMessage, (push) => {
      const message = normalizeChatMessage(dataOf(push))
      // Compared with the sender: what comes from anyone but this friend is not handed on.
      if (message.uid === this.friendid) handler(message)
    })
  }

  /**
   * The session passes its last message's number and counts it as marked only when this resolves;
   * after a rejection it tries again later.
   */
  markRead(messageid: string): Promise<unknown> {
    return this.options.sendMessage(routes.routeUpdateMessageStatus, { messageid })
  }
}

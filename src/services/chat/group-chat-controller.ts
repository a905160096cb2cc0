/*
 * Connects a ChatSession to the chat of one group, over the app's socket. The session calls
 * `connect` before each read of its catch-up, so the join goes out before the history is asked
 * for. Pushes for groups share one route and are sorted out here by type and channel. Replies and
 * pushes both pass through the same normalizer, so the session compares like with like.
 */
import { textOf } from '@/core/json'
import type { ChatPart, GroupType } from '@/core/protocol/chat'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import { dataOf, isUndecided } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import type { SocketClient } from '@/network/connection/socket-client'
import { allRowsOf } from '@/network/list-page'
import { normalizeGroupChatMessage, type ChatMessage } from '@/network/talk/message-rows'
import { formatChatName } from './chat-name'
import { createChatSender } from './chat-sender'
import type { ChatSource } from './chat-session'

export interface ChatGroup {
  type: GroupType
  /** Names it among those of its type. */
  channel: string
}

interface GroupChatOptions {
  sendMessage: SendMessage
  client: Pick<SocketClient, 'on'>
  ensureConnected(): Promise<void>
  /** The user can't take part. */
  onRefused(message: string): void
}

/** What the people of a course or a club say to all of them. */
export class GroupChatController implements ChatSource {
  private readonly options: GroupChatOptions
  private readonly group: ChatGroup
  readonly name: string
  readonly send: ChatSource['send']

  constructor(group: ChatGroup, options: GroupChatOptions) {
    this.group = group
    this.name = formatChatName(group)
    this.options = options
    this.send = createChatSender({
      ...options,
      // The draft's `type` is the kind of message; it travels as `msgType`, apart from the
      // `groupType` of the chat.
      ask: ({ type: msgType, ...draft }) =>
        options.sendMessage(routes.routeSendGroupChatMessage, { ...draft, msgType, groupType: group.type, creatorID: group.channel }),
      read: normalizeGroupChatMessage,
    })
  }

  /** The service tells a connection of one group, the last that it has joined: whoever comes back joins anew. */
  async connect(): Promise<void> {
    const { ensureConnected, onRefused, sendMessage } = this.options
    await ensureConnected()
    const reply = await sendMessage(routes.routeJoinGroup, { creatorID: this.group.channel, type: this.group.type })
    if (succeeded(reply)) return
    const message = reply.message || '进群失败'
    // An undecided reply is no refusal, so `onRefused` stays silent. It throws either way: the
    // session then reads no history and keeps the error for `retry`.
    if (!isUndecided(reply)) onRefused(message)
    throw new Error(message)
  }

  async loadHistory(part: ChatPart): Promise<ChatMessage[]> {
    const { type: groupType, channel: groupid } = this.group
    // The page stays 1: `before` or `after` in the part says where to read, and `psize` how much.
    const reply = await this.options.sendMessage(routes.routeGetChatGroupMessage, { groupType, groupid, page: 1, ...part })
    return allRowsOf(reply, '消息加载失败，请重试').map(normalizeGroupChatMessage)
  }

  onMessage(handler: (message: ChatMessage) => void): () => void {
    const { type, channel } = this.group
    return this.options.client.on(routes.pushChatGroup, (push) => {
      const row = dataOf(push)
      // A push that leaves out `groupid` or `groupType` counts as this group's; one that names
      // another value is passed over.
      const isOurs = textOf(row.groupid ?? channel) === channel && (row.groupType ?? type) === type
      if (isOurs) handler(normalizeGroupChatMessage(row))
    })
  }
}

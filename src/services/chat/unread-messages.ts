import { shallowReactive } from 'vue'
import { renewed } from '@/core/late'
import { pushChatMessage } from '@/core/protocol/routes'
import { emit, on } from '@/kit/events'
import type { SocketClient } from '@/network/connection/socket-client'
import type { MessageService } from '@/network/talk/message-service'
import { subscribeLineBack } from '@/utils/line-back'

const messagesChangedEvent = 'refreshMessage'

declare module '@/kit/events' {
  interface AppEvents {
    /** Something came, was read or was sent: lists of chats and notices are out of date. */
    refreshMessage: undefined
  }
}

export function emitMessagesChanged(): void {
  emit(messagesChangedEvent, undefined)
}

export function onMessagesChanged(handler: () => void): () => void {
  return on(messagesChangedEvent, handler)
}

interface UnreadOptions {
  messages: Pick<MessageService, 'dealNotice' | 'getMessageNums'>
  client: Pick<SocketClient, 'on'>
  ensureConnected(): Promise<void>
  isSignedIn(): boolean
}

export type UnreadMessages = ReturnType<typeof createUnreadMessages>

/** How many messages and notices wait for the user: the one figure behind every badge. */
export function createUnreadMessages({ messages, client, ensureConnected, isSignedIn }: UnreadOptions) {
  const state = shallowReactive({ total: 0 })

  /** Without an answer the last figure stays. */
  const refresh = renewed(async () => {
    if (!isSignedIn()) return void (state.total = 0)
    try {
      await ensureConnected()
      state.total = await messages.getMessageNums()
    } catch (error) {
      console.warn('[unread]', error)
    }
  })

  /** The user looks at them. Without an answer they stay unread until the next look. */
  async function readNotices(type: Parameters<MessageService['dealNotice']>[0]): Promise<void> {
    try {
      await ensureConnected()
      if (await messages.dealNotice(type)) emitMessagesChanged()
    } catch (error) {
      console.warn('[unread]', error)
    }
  }

  client.on(pushChatMessage, emitMessagesChanged)
  subscribeLineBack(emitMessagesChanged)
  onMessagesChanged(() => void refresh())

  return { state, refresh, readNotices }
}

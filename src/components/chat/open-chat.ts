import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { onPage } from '@/kit/pages'
import { subscribeResumed } from '@/network/connection/resumed'
import type { ChatMessage } from '@/network/talk/message-rows'
import { outbox } from '@/page-services'
import { ChatSession, type ChatSource } from '@/services/chat/chat-session'
import type { Partner } from '@/services/chat/kept-messages'
import { typedText } from '@/utils/kept/typed-text'
import { currentUid } from '@/utils/stored'

export type OpenChat = ReturnType<typeof useOpenChat>

interface OpenChatOptions {
  /** The service knows that more has been read. */
  onRead?(): void
  /** Whom the user writes to, where that is one person. */
  partner?(): Partner
}

/** The chat of a page, with what the user writes. It listens while it is seen, and catches up when it is seen again. */
export function useOpenChat(source: ChatSource, { onRead, partner }: OpenChatOptions = {}) {
  const session = new ChatSession({ source, subscribeResumed, onRead })
  const text = typedText(`chat ${source.name}`)

  onPage({ onShow: () => void session.open(), onHide: () => session.close() })
  onScopeDispose(() => session.close())

  /** Of the user's own, while the session still reads what came before them. */
  const ahead = shallowRef<readonly ChatMessage[]>([])
  const isAhead = ({ messageid }: ChatMessage) => Number(messageid) > Number(session.state.messages.at(-1)?.messageid ?? 0)

  onScopeDispose(outbox.onSent(({ chat, message }) => {
    if (chat !== source.name || !message) return
    session.arrive(message)
    ahead.value = [...ahead.value, message].filter(isAhead)
  }))

  /** Answers whether the service has it, whenever that is. */
  const send = (content: string, type: ChatMessageType) => outbox.send(source.name, content, type, partner?.())

  function sendText(): void {
    const typed = text.value.trim()
    text.value = ''
    if (typed) void send(typed, messageTypes.text)
  }

  return proxyRefs({
    selfUid: currentUid(), text, send, sendText,
    messages: session.state,
    /** All that the user can see. */
    shown: computed(() => {
      const own = ahead.value.filter(isAhead)
      return own.length > 0 ? [...session.state.messages, ...own] : session.state.messages
    }),
    outgoing: computed(() => outbox.list.filter(({ chat }) => chat === source.name)),
    sendAgain: (id: number) => outbox.sendAgain(id),
    dropOutgoing: (id: number) => outbox.remove(id),
    retry: () => session.retry(),
    loadOlder: () => session.loadOlder(),
    remove(messageid: string): void {
      ahead.value = ahead.value.filter((message) => message.messageid !== messageid)
      session.remove(messageid)
    },
  })
}

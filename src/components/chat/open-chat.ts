import { computed, onScopeDispose, proxyRefs } from 'vue'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { onPage } from '@/kit/pages'
import { subscribeResumed } from '@/network/connection/resumed'
import { outbox } from '@/page-services'
import { ChatSession, type ChatSource } from '@/services/chat/chat-session'
import { typedText } from '@/utils/kept/typed-text'
import { currentUid } from '@/utils/stored'

export type OpenChat = ReturnType<typeof useOpenChat>

interface OpenChatOptions {
  /** The service knows that more has been read. */
  onRead?(): void
}

/** The chat of a page, with what the user writes. It listens while it is seen, and catches up when it is seen again. */
export function useOpenChat(source: ChatSource, { onRead }: OpenChatOptions = {}) {
  const session = new ChatSession({ source, subscribeResumed, onRead })
  const text = typedText(`chat ${source.name}`)

  onPage({ onShow: () => void session.open(), onHide: () => session.close() })
  onScopeDispose(() => session.close())

  onScopeDispose(outbox.onSent(({ chat, message }) => {
    if (chat === source.name && message) session.arrive(message)
  }))

  function sendText(): void {
    const typed = text.value.trim()
    text.value = ''
    if (typed) void outbox.send(source.name, typed, messageTypes.text)
  }

  return proxyRefs({
    selfUid: currentUid(), text, sendText,
    messages: session.state,
    outgoing: computed(() => outbox.list.filter(({ chat }) => chat === source.name)),
    /** Whether the service has it, whenever that is. */
    send: (content: string, type: ChatMessageType) => outbox.send(source.name, content, type),
    sendAgain: (id: number) => outbox.sendAgain(id),
    dropOutgoing: (id: number) => outbox.remove(id),
    retry: () => session.retry(),
    loadOlder: () => session.loadOlder(),
    remove: (messageid: string) => session.remove(messageid),
  })
}

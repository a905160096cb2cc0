import { computed, onScopeDispose, proxyRefs, ref } from 'vue'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { onPage } from '@/kit/pages'
import { subscribeResumed } from '@/network/connection/resumed'
import { ChatSession, type ChatSource } from '@/services/chat/chat-session'
import { outboxOf } from '@/services/chat/outbox'
import { emitMessagesChanged } from '@/services/chat/unread-messages'
import { currentUid } from '@/utils/stored'
import { checkTextModeration } from '@/wiring'

export type OpenChat = ReturnType<typeof useOpenChat>

interface OpenChatOptions {
  /** The service knows that more has been read. */
  onRead?(): void
}

/** The chat of a page, with what the user writes. It listens while it is seen, and catches up when it is seen again. */
export function useOpenChat(source: ChatSource, { onRead }: OpenChatOptions = {}) {
  const session = new ChatSession({ source, subscribeResumed, onRead })
  const text = ref('')

  onPage({ onShow: () => void session.open(), onHide: () => session.close() })
  onScopeDispose(() => session.close())

  const outbox = outboxOf(source.name, async ({ content, type, sendid }) => {
    if (type === messageTypes.text) {
      const { pass, message } = await checkTextModeration(content)
      if (!pass) return { fault: message || '内容含敏感信息', message: null }
    }
    const { ok, envelope, message } = await source.send(content, type, sendid)
    if (!ok) return { fault: envelope.message || '发送失败', message: null }
    emitMessagesChanged()
    return { fault: '', message }
  })
  onScopeDispose(outbox.onSent((message) => message && session.arrive(message)))

  function sendText(): void {
    const typed = text.value.trim()
    text.value = ''
    if (typed) void outbox.send(typed, messageTypes.text)
  }

  return proxyRefs({
    selfUid: currentUid(), text, sendText,
    messages: session.state,
    outgoing: computed(() => outbox.state.list),
    /** Whether the service has it, whenever that is. */
    send: (content: string, type: ChatMessageType) => outbox.send(content, type),
    sendAgain: (id: number) => outbox.sendAgain(id),
    dropOutgoing: (id: number) => outbox.remove(id),
    retry: () => session.retry(),
    loadOlder: () => session.loadOlder(),
    remove: (messageid: string) => session.remove(messageid),
  })
}

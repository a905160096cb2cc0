import { onScopeDispose, proxyRefs, ref } from 'vue'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { subscribeResumed } from '@/network/connection/resumed'
import { toUserErrorText } from '@/network/user-error-text'
import { ChatSession, type ChatSource } from '@/services/chat/chat-session'
import { currentUid } from '@/utils/stored'
import { checkTextModeration } from '@/wiring'

export type OpenChat = ReturnType<typeof useOpenChat>

interface OpenChatOptions {
  /** The service knows that more has been read. */
  onRead?(): void
  /** It has something new from the user. */
  onSent?(): void
}

/** The chat of a page, with what the user writes. It listens while it is seen, and catches up when it is seen again. */
export function useOpenChat(source: ChatSource, { onRead, onSent }: OpenChatOptions = {}) {
  const session = new ChatSession({ source, subscribeResumed, onRead })
  const text = ref('')
  const sending = ref(false)

  onPage({ onShow: () => void session.open(), onHide: () => session.close() })
  onScopeDispose(() => session.close())

  /** Whether the service has it; if not, the user hears why. */
  async function send(content: string, type: ChatMessageType): Promise<boolean> {
    try {
      const sent = await session.send(content, type)
      if (!sent) toast('上一条还在发送，请稍后再试')
      else if (sent.ok) onSent?.()
      else toast(sent.envelope.message || '发送失败')
      return sent?.ok ?? false
    } catch (error) {
      toast(toUserErrorText(error))
      return false
    }
  }

  async function sendText(): Promise<void> {
    const typed = text.value
    if (!typed.trim() || sending.value) return
    sending.value = true
    try {
      const { pass, message } = await checkTextModeration(typed.trim())
      if (!pass) toast(message || '内容含敏感信息')
      // What he has typed meanwhile is the next message.
      else if (await send(typed.trim(), messageTypes.text)) text.value = text.value.startsWith(typed) ? text.value.slice(typed.length) : text.value
    } finally {
      sending.value = false
    }
  }

  return proxyRefs({
    selfUid: currentUid(), text, sending, send, sendText,
    messages: session.state,
    retry: () => session.retry(),
    loadOlder: () => session.loadOlder(),
    remove: (messageid: string) => session.remove(messageid),
  })
}

import { onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import type { ChatMessageType } from '@/core/protocol/chat'
import { succeeded } from '@/core/protocol/result'
import { serializeShareCard } from '@/core/protocol/share-card'
import { onNetwork } from '@/kit/device'
import { toast } from '@/kit/dialogs'
import type { ChatMessage } from '@/network/message-rows'
import { subscribeResumed } from '@/network/resumed'
import { toUserErrorText } from '@/network/user-error-text'
import { ChatSession } from '@/services/chat/chat-session'
import { emitMessagesChanged } from '@/services/chat/unread-messages'
import { openContentPick } from '@/services/share/content-pick'
import { queueModal } from '@/utils/modal-queue'
import { currentUid } from '@/utils/stored'
import { trackEvent } from '@/utils/track'
import { untilThere } from '@/utils/until-there'
import { usageEventShareChannel } from '@/utils/usage-events'
import { api, checkTextModeration, createPrivateChatController, ensureSocketConnected, memberService } from '@/wiring'

/** The chat with one person. */
export function usePrivateChat(friendid: string) {
  const session = new ChatSession({ source: createPrivateChatController(friendid), subscribeResumed, onRead: emitMessagesChanged })
  const selfUid = currentUid()
  const nickname = ref('')
  const avatars = shallowRef<Readonly<Record<string, string>>>({})
  const text = ref('')
  const sending = ref(false)
  const left = new AbortController()

  void session.open()
  for (const uid of [friendid, selfUid]) void loadPerson(uid)
  // A connection that only stood still is never resumed.
  const stopListening = onNetwork(({ online }) => {
    if (online && session.state.error) void session.retry()
  })
  onScopeDispose(() => {
    stopListening()
    left.abort()
    session.close()
  })

  async function loadPerson(uid: string): Promise<void> {
    const person = await untilThere(async () => {
      await ensureSocketConnected()
      return memberService.getMemberInfo(uid)
    }, { unwanted: left.signal })
    if (!person) return
    avatars.value = { ...avatars.value, [uid]: person.avatar }
    if (uid === friendid) nickname.value = person.nickname
  }

  /** Whether the service has it; if not, the user hears why. */
  async function send(content: string, type: ChatMessageType): Promise<boolean> {
    try {
      const sent = await session.send(content, type)
      if (!sent) toast('上一条还在发送，请稍后再试')
      else if (sent.ok) emitMessagesChanged()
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
      else if (await send(typed.trim(), 1)) text.value = text.value.startsWith(typed) ? text.value.slice(typed.length) : text.value
    } finally {
      sending.value = false
    }
  }

  /** A record or a lesson. */
  async function sendPicked(kind: 'chess' | 'lesson'): Promise<void> {
    const card = await openContentPick(kind, nickname.value)
    if (!card) return
    const ok = await send(serializeShareCard(card), 10)
    trackEvent(usageEventShareChannel, { kind: card.kind, channel: 'dm', ok, from: 'chat' })
  }

  async function remove({ messageid }: ChatMessage): Promise<void> {
    if (!(await queueModal({ title: '删除消息', content: '确认删除消息吗？' }))) return
    try {
      const reply = await api.callApi('message', 'chat_delete', { messageid })
      if (succeeded(reply)) {
        session.remove(messageid)
        emitMessagesChanged()
      }
      toast(reply.message || (succeeded(reply) ? '' : '删除失败'))
    } catch {
      toast('删除失败')
    }
  }

  return proxyRefs({
    selfUid, nickname, avatars, text, sending, sendText, sendPicked, remove,
    messages: session.state,
    retry: () => session.retry(),
    loadOlder: () => session.loadOlder(),
    sendPicture: (dataUrl: string) => void send(dataUrl, 2),
  })
}

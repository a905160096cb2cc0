/*
 * Joins an open chat with one person to the names and faces of both sides, and adds sending a
 * picked card and deleting a message. The chat has to exist first, because its selfUid is one of
 * the two people looked up.
 */
import { computed, proxyRefs } from 'vue'
import { useOpenChat } from '@/components/chat/open-chat'
import { toldChange } from '@/components/records/told-change'
import { messageTypes } from '@/core/protocol/chat'
import { serializeShareCard } from '@/core/protocol/share-card'
import type { ChatMessage } from '@/network/talk/message-rows'
import { createPrivateChatController } from '@/page-services'
import { emitMessagesChanged } from '@/services/chat/unread-messages'
import { openContentPick } from '@/services/share/content-pick'
import { queueModal } from '@/utils/modal-queue'
import { trackEvent } from '@/utils/usage/track'
import { usageEventShareChannel } from '@/utils/usage/usage-events'
import { api } from '@/wiring'
import { usePeople } from '../people'

/** The chat with one person; `name` is what the page before called him. */
export function usePrivateChat(friendid: string, name: string) {
  const chat = useOpenChat(createPrivateChatController(friendid), {
    onRead: emitMessagesChanged,
    // people is declared further down, so this function may only be called once the setup has
    // passed that line. Until the person is loaded, the name handed over by the page before stands
    // in.
    partner: () => ({ nickname: people[friendid]?.nickname ?? name, avatar: people[friendid]?.avatar ?? '' }),
  })
  const people = usePeople(() => [friendid, chat.selfUid])
  const member = computed(() => people[friendid])
  const nickname = computed(() => member.value?.nickname ?? '')
  const avatars = computed(() => Object.fromEntries(Object.entries(people).map(([uid, { avatar }]) => [uid, avatar])))

  /** A record or a lesson. */
  async function sendPicked(kind: 'chess' | 'lesson'): Promise<void> {
    const card = await openContentPick(kind, nickname.value)
    if (!card) return
    // The event below is tracked whether or not the sending worked, with the outcome in ok.
    const ok = await chat.send(serializeShareCard(card), messageTypes.card)
    trackEvent(usageEventShareChannel, { kind: card.kind, channel: 'dm', ok, from: 'chat' })
  }

  async function remove({ messageid }: ChatMessage): Promise<void> {
    if (!(await queueModal({ title: '删除消息', content: '确认删除消息吗？' }))) return
    // The message leaves the list only after the service has accepted the deletion; when the
    // dialog is declined or the call fails, the chat stays unchanged.
    if (!(await toldChange(() => api.callApi('message', 'chat_delete', { messageid }), '删除成功', '删除失败'))) return
    chat.remove(messageid)
    emitMessagesChanged()
  }

  return proxyRefs({ chat, member, nickname, avatars, sendPicked, remove })
}

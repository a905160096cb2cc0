import { computed, type ComputedRef } from 'vue'
import { messagePreview } from '@/core/protocol/message-preview'
import type { MessageService } from '@/network/talk/message-service'
import { outbox } from '@/page-services'
import { parseChatName } from '@/services/chat/chat-name'
import { usePeople } from '../people'

export type Chat = Awaited<ReturnType<MessageService['getChatList']>>['rows'][number]

export interface ChatRow extends Chat {
  /** What the user wrote last hasn't arrived: it waits for the line, or was refused. */
  outgoing?: 'waiting' | 'refused'
}

/** The chats by their last word, also where the service hasn't got it yet, or knows of no chat. */
export function useChatRows(chats: () => readonly Chat[]): ComputedRef<readonly ChatRow[]> {
  const last = computed(() => new Map(outbox.list.flatMap((message) => {
    const { type, channel } = parseChatName(message.chat)
    return type === 'user' ? [[channel, message] as const] : []
  })))
  const begun = computed(() => [...last.value.keys()].filter((friendid) => !chats().some((chat) => chat.friendid === friendid)))
  const people = usePeople(() => begun.value)

  return computed(() => {
    if (last.value.size === 0) return chats()
    const news = begun.value.map((friendid): Chat => {
      const { nickname = '', avatar = '' } = people[friendid] ?? last.value.get(friendid)?.to ?? {}
      return { type: 'user', friendid, nickname, avatar, noread: 0, isLogin: 0, content: '', addtime: 0 }
    })
    const rows = [...news, ...chats()].map((chat): ChatRow => {
      const message = last.value.get(chat.friendid)
      if (!message || message.addtime < chat.addtime) return chat
      return { ...chat, content: messagePreview(message), addtime: message.addtime, outgoing: message.fault ? 'refused' : 'waiting' }
    })
    return rows.sort((a, b) => b.addtime - a.addtime)
  })
}

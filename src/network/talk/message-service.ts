/*
 * Loads chats, notices and interactions over the socket and marks them as read. The factory takes
 * the sending function, and its methods differ mainly in route, request and row reader. Paged
 * lists go through one shared loader, which gets a reader from message-rows; the other calls
 * unwrap their replies here.
 */
import { numberOf } from '@/core/json'
import type { InteractionKind, NoticeChannel } from '@/core/protocol/chat'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import type { SocketOps } from '@/core/protocol/socket-ops'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import { allRowsOf, socketLists } from '@/network/list-page'
import { normalizeChatSession, normalizeInteractionRow, normalizeNoticeTab, normalizeSystemNotice } from './message-rows'

/** What others did with the signed-in user's things. */
const interactionListRoutes = {
  prize: routes.routeGetPrizeList,
  comment: routes.routeGetCommentList,
  collect: routes.routeGetCollectList,
} as const satisfies Record<InteractionKind, string>

/**
 * Taken from the request of the route itself, so a change in the protocol shows up here at compile
 * time.
 */
type NoticeType = SocketOps[typeof routes.routeDealNotice]['req']['type']

export type MessageService = ReturnType<typeof createMessageService>

export function createMessageService({ sendMessage }: { sendMessage: SendMessage }) {
  const list = socketLists(sendMessage)

  return {
    getChatList: (page = 1) => list(routes.routeGetChatList, { page }, normalizeChatSession),

    getNoticeTabs: async () => allRowsOf(await sendMessage(routes.routeGetNoticeNums)).map(normalizeNoticeTab),

    /** All unread messages and notices. */
    getMessageNums: async () => numberOf(dataOf(await sendMessage(routes.routeGetMessageNums)).nums),

    /** Marks a channel, or the chat with one friend, as read. */
    async dealNotice(type: NoticeType, friendid: string | number = ''): Promise<boolean> {
      // Without a friend the key is left out of the request, since spreading false adds nothing.
      // The comparison is with '' and not by truthiness, so a friendid of 0 would still be sent.
      return succeeded(await sendMessage(routes.routeDealNotice, { type, ...(friendid !== '' && { friendid }) }))
    },

    getSystemNoticeList: (type: NoticeChannel, page = 1) =>
      list(routes.routeGetSystemNoticeList, { type, page, platform: 'APP' }, normalizeSystemNotice),

    // The kind picks just the route; the type in the request is 'lesson' for prizes, comments and
    // collects alike.
    getInteractionList: (kind: InteractionKind, page = 1) =>
      list(interactionListRoutes[kind], { page, type: 'lesson' }, normalizeInteractionRow),
  }
}

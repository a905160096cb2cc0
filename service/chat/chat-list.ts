/*
 * Builds one page of a person's chat list from two sources in a single query: his rows of
 * `conversation`, and one row for each notice channel that has written to him. Sorting and paging
 * happen in SQL over both together, so a page may mix them; the other modules then fill in each
 * row's name, preview and unread count.
 */
import { memberOf } from '@/core/json'
import { noticeChannels, type ChatListRow } from '@/core/protocol/chat'
import type { Page } from '../core/store'
import type { Service } from '../service'
import { previewOf } from './messages'

/** All chats of a person and the channels that write to him, the latest first. */
export function chatList({ members, messages, notices, privateChats, store }: Service, uid: number, { limit, offset }: Page): ChatListRow[] {
  // A notice row carries friend 0 and its channel, a conversation a null channel, which tells them
  // apart below.
  const rows = store.rows(
    `select friend, last, at, null as channel from conversation where uid = ?
     union all select 0, max(id), max(at), channel from notice where uid = ? and channel in (select value from json_each(?)) group by channel
     order by at desc, last desc limit ? offset ?`,
    uid, uid, JSON.stringify(noticeChannels), limit, offset,
  )
  return rows.map((row): ChatListRow => {
    const channel = memberOf(noticeChannels, row.channel)
    const addtime = Number(row.at)
    if (channel) {
      const [latest] = notices.page(uid, channel, { limit: 1, offset: 0 })
      return { type: channel, noread: notices.unread(uid, channel), content: latest?.title || latest?.content || '', addtime }
    }
    const friendid = Number(row.friend)
    const { nickname, avatar, isLogin } = members.row(friendid, uid)
    // Without a stored message the preview stays empty.
    const last = messages.get(Number(row.last))
    return {
      type: 'user', friendid, nickname, avatar, isLogin, noread: privateChats.unread(uid, friendid), content: last ? previewOf(last) : '', addtime,
    }
  })
}

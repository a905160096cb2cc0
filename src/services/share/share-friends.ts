import type { MemberService } from '@/network/members/member-service'
import type { MessageService } from '@/network/talk/message-service'
import { defaultAvatarDataUri } from '@/utils/pictures/avatar'

export interface ShareFriend {
  uid: string
  nickname: string
  avatar: string
  online: boolean
}

interface FriendOptions {
  messages: Pick<MessageService, 'getChatList'>
  members: Pick<MemberService, 'getFollowsFans'>
  ensureConnected(): Promise<void>
}

interface Person {
  uid: string
  nickname: string
  avatar: string
  isLogin: number
}

/**
 * Applied after duplicates are gone, so it limits different people, not rows.
 */
const most = 10

/** Who may want to see it: those the user writes with, then those he follows, friends and who is there first. */
export async function loadShareFriends({ messages, members, ensureConnected }: FriendOptions): Promise<ShareFriend[]> {
  // A failed connection rejects the whole call, whereas a list that fails afterwards merely counts
  // as empty.
  await ensureConnected()
  const none = { rows: [] }
  const [chats, follows] = await Promise.all([messages.getChatList().catch(() => none), members.getFollowsFans('follows').catch(() => none)])
  const partners = chats.rows.filter(({ type, friendid }) => type === 'user' && friendid).map((chat) => ({ ...chat, uid: chat.friendid }))
  const isFriend = (status: number) => Number(status === 2)
  // Status 2 sorts first, then the higher isLogin. Since filter has made a new array, sorting
  // leaves the reply's rows as they were.
  const followed = follows.rows.filter(({ uid }) => uid).sort((a, b) => isFriend(b.status) - isFriend(a.status) || b.isLogin - a.isLogin)
  const known = new Set<string>()
  // Set.add returns the set, which is truthy, so a uid passes once and is remembered. Chats a, b
  // and follows b, c give a, b, c, with b's details from the chat.
  return [...partners, ...followed].filter(({ uid }) => !known.has(uid) && known.add(uid)).slice(0, most).map(toShareFriend)
}

export function toShareFriend({ uid, nickname, avatar, isLogin }: Person): ShareFriend {
  return { uid, nickname, avatar: avatar || defaultAvatarDataUri, online: isLogin !== 0 }
}

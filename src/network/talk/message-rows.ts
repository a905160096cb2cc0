/*
 * Turns loosely typed rows from the chat service into rows with fixed field types. Values pass
 * through small readers, so a number sent as a string, or a missing field, still gives a usable
 * value. Two message readers accept alternative field names and end in the same shape, to which
 * the group reader adds a member flag. The readers are pure functions that share no state, so they
 * can be handed to list loaders as callbacks.
 */
import { memberOf, numberOf, textOf, type FieldsOf } from '@/core/json'
import {
  encodedInGroups, messageTypes, type ChatListRow, type ChatMessageType, type ChatRow, type GroupChatRow, type InteractionRow, type NoticeTab,
  type SystemNotice,
} from '@/core/protocol/chat'
import { commentedTypes } from '@/core/protocol/comments'
import { shareCardPreviewText } from '@/core/protocol/share-card'
import { readQvxVipFlag } from '@/network/members/member-rows'
import { safeDecodeURIComponent } from '@/utils/page-param'
import { resolveMediaUrl } from '@/utils/pictures/media-url'

/** Some services call them so. */
interface OtherNames {
  id: unknown
  uid: unknown
  time: unknown
  username: unknown
  headimg: unknown
}

/** What this app doesn't know is shown as a text. */
function readMessageType(value: unknown): ChatMessageType {
  // The conversion lets '10' match the number 10; a missing type becomes NaN, matches nothing and
  // ends as text.
  return memberOf(Object.values(messageTypes), Number(value)) ?? messageTypes.text
}

export interface ChatMessage {
  messageid: string
  /** The sender. */
  uid: string
  nickname: string
  avatar: string
  content: string
  type: ChatMessageType
  /** Unix seconds. */
  addtime: number
  /** The number of the message before it in its chat. */
  previd: number
}

/**
 * The content stays as it came, so '%20' remains '%20', unlike in groups. With uid1 7 and uid 8
 * the sender is '7'.
 */
export function normalizeChatMessage(row: FieldsOf<ChatRow & OtherNames>): ChatMessage {
  return {
    messageid: textOf(row.messageid ?? row.id),
    uid: textOf(row.uid1 ?? row.uid),
    nickname: '',
    avatar: '',
    content: textOf(row.content),
    type: readMessageType(row.type),
    addtime: numberOf(row.addtime ?? row.time),
    previd: numberOf(row.previd),
  }
}

/** Group messages come with their senders. */
export function normalizeGroupChatMessage(row: FieldsOf<GroupChatRow & OtherNames>): ChatMessage & { isQvxVip: boolean } {
  // Read before the content, because the type decides whether percent-escapes are decoded.
  const type = readMessageType(row.type)
  const content = textOf(row.content)
  return {
    messageid: textOf(row.messageid ?? row.id),
    uid: textOf(row.uid),
    nickname: textOf(row.nickname ?? row.username),
    avatar: textOf(row.avatar ?? row.headimg),
    content: encodedInGroups[type] ? safeDecodeURIComponent(content) : content,
    type,
    addtime: numberOf(row.addtime ?? row.time),
    previd: numberOf(row.previd),
    isQvxVip: readQvxVipFlag(row.isQvxVip),
  }
}

export function normalizeChatSession(row: FieldsOf<ChatListRow>) {
  // Only a null or absent type becomes 'user'; an empty string would stay empty.
  return {
    friendid: textOf(row.friendid),
    noread: numberOf(row.noread),
    nickname: textOf(row.nickname),
    avatar: resolveMediaUrl(row.avatar),
    type: textOf(row.type ?? 'user'),
    content: shareCardPreviewText(textOf(row.content)),
    addtime: numberOf(row.addtime),
    isLogin: numberOf(row.isLogin),
  }
}

export function normalizeNoticeTab(row: FieldsOf<NoticeTab>) {
  return { name: textOf(row.name), num: numberOf(row.num), type: textOf(row.type) }
}

export function normalizeSystemNotice(row: FieldsOf<SystemNotice>) {
  // With an empty content the title moves into its place and the title is blanked, so the same
  // words aren't shown twice: title 't' and content '' give title '' and content 't'.
  const [title, content] = [textOf(row.title), textOf(row.content)]
  return {
    id: textOf(row.id),
    ...(content ? { title, content } : { title: '', content: title }),
    status: numberOf(row.status),
    addtime: numberOf(row.addtime),
    link: row.link ?? null,
  }
}

/** A like, comment or collect that somebody gave the signed-in user. */
export function normalizeInteractionRow(row: FieldsOf<InteractionRow>) {
  // The raw row is spread first so that the converted fields below replace its values; fields not
  // listed there pass through unconverted. The type has two fallbacks: a missing one counts as
  // lesson, an unknown one as record.
  return {
    ...row,
    uid: textOf(row.uid),
    avatar: resolveMediaUrl(row.avatar),
    nickname: textOf(row.nickname),
    addtime: numberOf(row.addtime),
    content: textOf(row.content),
    type: memberOf(Object.values(commentedTypes), numberOf(row.type ?? commentedTypes.lesson)) ?? commentedTypes.record,
    title: textOf(row.title),
    id: textOf(row.id),
    commentid: textOf(row.commentid),
    comment_type: textOf(row.comment_type),
    images: textOf(row.images),
    p_content: textOf(row.p_content),
  }
}

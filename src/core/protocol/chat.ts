/** What travels between people: messages, notices, and what is shared. */

import type { AppLink } from './app-link'
import type { CommentedType } from './comments'
import type { PageQuery } from './page-query'

export const messageTypes = { text: 1, picture: 2, card: 10 } as const
export type ChatMessageType = (typeof messageTypes)[keyof typeof messageTypes]

/** Whose content travels percent-encoded among the messages of a group. */
export const encodedInGroups: Readonly<Record<ChatMessageType, boolean>> = {
  [messageTypes.text]: true,
  [messageTypes.picture]: false,
  [messageTypes.card]: false,
}

/** What the service can be asked about before it is sent or saved. */
export const checkedTypes = { text: 1, picture: 2, nickname: 3 } as const
export type CheckedType = (typeof checkedTypes)[keyof typeof checkedTypes]

export interface ChatRow {
  /** Counts up in the order in which the service got them. */
  messageid: number
  /** The sender. */
  uid1: number
  /** The text, the picture's address, or the card as JSON. */
  content: string
  type: ChatMessageType
  /** Unix seconds, as all times here. */
  addtime: number
  /** The message before it in its chat, 0 for the first: who is sent a new one and doesn't have that has missed something. */
  previd: number
}

/** Which part of a chat is asked for: pages count from its end, or from the message named in `before`. */
export interface ChatPart extends Partial<PageQuery> {
  before?: number | string
  /** Only what follows on this message, its next ones first. */
  after?: number | string
}

export interface SendChat {
  type: ChatMessageType
  /** A picture goes as a data URL. */
  content: string
  friendid: number | string
  /** Random, and the same when a message is sent again because no answer came: the service keeps one. */
  sendid?: string
}

/** Chats of a lesson, and of a club. */
export const groupTypes = ['lesson', 'association'] as const
export type GroupType = (typeof groupTypes)[number]

export interface GroupChatRow extends Omit<ChatRow, 'uid1'> {
  uid: number
  nickname: string
  avatar: string
  isQvxVip: number
  groupid: string
  groupType: GroupType
}

export interface SendGroupChat {
  msgType: ChatMessageType
  content: string
  groupType: GroupType
  /** The group's channel. */
  creatorID: number | string
  sendid?: string
}

/** Who writes to everybody: the system, the app's makers, its courses. */
export const noticeChannels = ['system', 'vsko', 'plenk'] as const
export type NoticeChannel = (typeof noticeChannels)[number]
/** What others do with the user's comments, lessons and records. */
export const interactionKinds = ['prize', 'comment', 'collect'] as const
export type InteractionKind = (typeof interactionKinds)[number]

/** A chat with somebody, or a channel of notices, by its latest message. */
export interface ChatListRow {
  type: 'user' | NoticeChannel
  /** Chats with people only, as the next three. */
  friendid?: number
  nickname?: string
  avatar?: string
  isLogin?: number
  noread: number
  content: string
  addtime: number
}

export type NoticeTabType = 'fans' | InteractionKind

export interface NoticeTab {
  name: string
  num: number
  type: NoticeTabType
}

export interface SystemNotice {
  id: number
  title: string
  content: string
  /** 1: has been read. */
  status: 0 | 1
  addtime: number
  link?: AppLink
}

export interface InteractionRow {
  id: number | string
  uid: number
  nickname: string
  avatar: string
  addtime: number
  /** The comment; of a like the text that is liked. */
  content: string
  /** What it is about. */
  type: CommentedType
  title: string
  commentid?: number
  comment_type?: 'comment' | 'reply'
  images?: string
  /** The user's own comment that was answered. */
  p_content?: string
}

export interface ShareInfo {
  /** Missing where the service can't tell: the page that shares has words of its own. */
  title?: string
  desc?: string
  link: string
  image?: string
}

import { encodedInGroups, type GroupChatRow, type GroupType } from '@/core/protocol/chat'
import { errnoNoRight } from '@/core/protocol/errno'
import { pushChatGroup } from '@/core/protocol/routes'
import type { Clubs } from '../clubs/clubs'
import { wholeAddress } from '../core/addresses'
import type { Connection } from '../core/connections'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Lessons } from '../lessons/lessons'
import type { Members } from '../members/members'
import { sentContent, type Draft, type Message, type Messages, type Part } from './messages'

export interface Group {
  type: GroupType
  /** Names the group among those of its type. */
  channel: number
}

interface Parts {
  clubs: Clubs
  lessons: Lessons
  members: Members
  messages: Messages
}

const refusals: Readonly<Record<GroupType, string>> = { lesson: '群聊不存在', association: '您不在这个群聊中' }

/** What the people of a course or a club say to all of them. */
export class GroupChats {
  private readonly core: Core
  private readonly parts: Parts
  /** A socket listens to one group at a time. */
  private readonly joined = new Map<Connection, string>()

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  join(uid: number, group: Group, connection: Connection): void {
    const chat = this.chatFor(uid, group)
    for (const known of this.joined.keys()) if (!known.login) this.joined.delete(known)
    this.joined.set(connection, chat)
  }

  send(uid: number, group: Group, draft: Draft, at?: number): Message {
    const { messages } = this.parts
    const chat = this.chatFor(uid, group)
    const before = messages.sentBefore(uid, draft)
    if (before) return before
    const message = messages.add(chat, uid, draft, at)
    const row = this.row(message, group)
    this.core.connections.pushTo(() => this.listening(group), pushChatGroup, ({ address }) => located(row, address))
    return message
  }

  page(uid: number, group: Group, part: Part): Message[] {
    return this.parts.messages.page(this.chatFor(uid, group), uid, part)
  }

  /** For an app that still has to hear where the service is: see `located`. */
  row({ id, uid, type, at, previous, content }: Message, { type: groupType, channel: groupid }: Group): GroupChatRow {
    const { nickname, avatar, isQvxVip } = this.parts.members.row(uid, uid)
    return {
      messageid: id, uid, nickname, avatar, isQvxVip, content: encodedInGroups[type] ? encodeURIComponent(content) : content, type, addtime: at,
      previd: previous,
      groupid: String(groupid), groupType,
    }
  }

  /** Who has left the group since hears nothing more. */
  private listening(group: Group): Connection[] {
    return [...this.joined].filter(([{ login }, joined]) => joined === chatOf(group) && login && this.admits(login.uid, group)).map(([one]) => one)
  }

  private chatFor(uid: number, group: Group): string {
    if (!this.admits(uid, group)) throw refuse(refusals[group.type], errnoNoRight)
    return chatOf(group)
  }

  private admits(uid: number, { type, channel }: Group): boolean {
    const { clubs, lessons } = this.parts
    const rules: Readonly<Record<GroupType, () => boolean>> = {
      // Whoever has signed in may talk about a course; a club is among itself.
      lesson: () => lessons.hasGroup(channel),
      association: () => clubs.isMember(uid, channel),
    }
    return rules[type]()
  }
}

/** With whole addresses of the pictures. */
export function located(row: GroupChatRow, address: string): GroupChatRow {
  return { ...row, avatar: wholeAddress(row.avatar, address), content: sentContent(row, address) }
}

function chatOf({ type, channel }: Group): string {
  return `${type}:${channel}`
}

/*
 * Lets two people write to each other and keeps track of what each has read. A message is stored
 * once, under a chat key that is the same for both, while each of the two has a conversation row
 * of his own. Sending checks the right to write, then the pace, and afterwards updates both rows
 * and pushes to the receiver. Reading and hiding change the row of the one who acts, and unread
 * counts start from its seen.
 */
import type { ChatRow } from '@/core/protocol/chat'
import { errnoNotFound } from '@/core/protocol/errno'
import { pushChatMessage } from '@/core/protocol/routes'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import { SharedTally } from '../core/shared-tally'
import type { Table } from '../core/store'
import { Tally } from '../core/tally'
import type { Blacklist } from '../members/blacklist'
import type { Follows } from '../members/follows'
import { sentContent, type Draft, type Message, type Messages, type Part } from './messages'

/** A chat as one of the two has it. */
interface Conversation {
  uid: number
  friend: number
  /** The latest message that he sees, and when it came. */
  last: number
  at: number
  /** Up to here he has read. */
  seen: number
}

interface Parts {
  accounts: Accounts
  blacklist: Blacklist
  follows: Follows
  messages: Messages
}

const hour = 3_600_000
/** So many an hour to one person. */
const mostAnHour = { stranger: 20, known: 600 }
const mostOfStrangers = { older: 200, all: 1000 }

/** What two people write to each other. */
export class PrivateChats {
  private readonly core: Core
  private readonly parts: Parts
  private readonly conversations: Table<Conversation>
  /**
   * Keyed by sender and receiver in that order, so each direction has its own count.
   */
  private readonly lately: Tally
  private readonly strangers: SharedTally

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.conversations = core.store.table('conversation')
    this.lately = new Tally(core.clock, hour)
    this.strangers = new SharedTally(core.clock, hour)
  }

  send(uid: number, friend: number, draft: Draft, at?: number): Message {
    const { messages } = this.parts
    const before = messages.sentBefore(uid, draft)
    // A repeated draft ends here with the message it made before: no limit is checked, no count
    // grows and nothing is pushed again.
    if (before) return before
    this.checkMayWrite(uid, friend)
    this.checkPace(uid, friend, draft.asker ?? '')
    // Who shares something without opening the chat hasn't read what waits there.
    const hasRead = this.unread(uid, friend) === 0
    const message = messages.add(chatOf(uid, friend), uid, draft, at)
    this.lately.add(`${uid} ${friend}`)
    // With 7 read and nothing waiting, his own message 9 moves seen to 9. With something waiting
    // seen stays, or that would count as read.
    this.note(uid, friend, message, hasRead)
    this.note(friend, uid, message, false)
    this.core.connections.pushTo(() => this.core.connections.of(friend), pushChatMessage, ({ address }) => chatRow(message, address))
    return message
  }

  private note(uid: number, friend: number, { id, at }: Message, isRead: boolean): void {
    // Without a row it starts at 0, so a first message 12 gives last 12 and seen 0: unread.
    const seen = isRead ? id : (this.conversations.get({ uid, friend })?.seen ?? 0)
    this.conversations.put({ uid, friend, last: id, at, seen })
  }

  private checkMayWrite(uid: number, friend: number): void {
    const { accounts, blacklist, follows } = this.parts
    const receiver = accounts.get(friend)
    if (uid === friend) throw refuse('不能给自己发私信')
    if (receiver.closed_at) throw refuse('对方已注销，无法接收私信')
    if (blacklist.has(uid, friend)) throw refuse('您已拉黑对方，取消拉黑后才能发私信')
    if (blacklist.has(friend, uid)) throw refuse('对方拒收您的私信')
    // The follower comes first in has: here the sender must follow the receiver, while checkPace
    // asks the other way round.
    if (accounts.settings(receiver).fan_chat && !follows.has(uid, friend)) throw refuse('对方仅接受粉丝私信，请先关注对方')
  }

  /** Whoever has never answered doesn't want to hear more. */
  private checkPace(uid: number, friend: number, asker: string): void {
    const isKnown = this.core.store.row('select 1 from message where chat = ? and uid = ? limit 1', chatOf(uid, friend), friend)
    // The count holds what was sent before this one: a stranger's 20th message finds 19 and
    // passes, the 21st finds 20.
    if (this.lately.of(`${uid} ${friend}`) >= (isKnown ? mostAnHour.known : mostAnHour.stranger)) {
      throw refuse(isKnown ? '发送过于频繁，请稍后再试' : `对方回复前，每小时最多发送 ${mostAnHour.stranger} 条消息`)
    }
    // The shared tally comes last, so it isn't touched when the receiver has once answered or
    // follows the sender.
    if (isKnown || this.parts.follows.has(friend, uid) || this.strangers.take(`${asker} ${friend}`, uid, mostOfStrangers)) return
    throw refuse('对方收到的陌生人消息过多，请稍后再试')
  }

  page(uid: number, friend: number, part: Part): Message[] {
    return this.parts.messages.page(chatOf(uid, friend), uid, part)
  }

  /** The message is read, and all before it in its chat. */
  read(uid: number, messageid: number): void {
    const { chat, id } = this.own(uid, messageid)
    const conversation = this.conversations.get({ uid, friend: friendIn(chat, uid) })
    // Reading goes forward: message 5 opened after 9 leaves seen at 9.
    if (conversation && conversation.seen < id) this.conversations.put({ ...conversation, seen: id })
  }

  readAll(uid: number, friend: number): void {
    const conversation = this.conversations.get({ uid, friend })
    // Hiding the newest message can leave last below seen, and then seen must not go back.
    if (conversation) this.conversations.put({ ...conversation, seen: Math.max(conversation.seen, conversation.last) })
  }

  /** For him alone. */
  hide(uid: number, messageid: number): void {
    const { chat, id } = this.own(uid, messageid)
    this.parts.messages.hide(id, uid)
    const friend = friendIn(chat, uid)
    const conversation = this.conversations.get({ uid, friend })
    // Asked after the hiding, so that it finds the newest message he still sees.
    const [newest] = this.page(uid, friend, { limit: 1, offset: 0 })
    if (!conversation) return
    if (newest) this.conversations.put({ ...conversation, last: newest.id, at: newest.at })
    else this.conversations.remove({ uid, friend })
  }

  /** Nobody is told of what people whom he doesn't want to hear from once wrote. */
  unread(uid: number, friend: number): number {
    const conversation = this.conversations.get({ uid, friend })
    if (!conversation || conversation.last <= conversation.seen || this.parts.blacklist.has(uid, friend)) return 0
    return this.parts.messages.countSince(chatOf(uid, friend), uid, conversation.seen)
  }

  allUnread(uid: number): number {
    // The same test as in unread, which would answer 0 for the rows left out. Going through unread
    // for the rest leaves out the blacklisted.
    const waiting = this.core.store.rows('select friend from conversation where uid = ? and last > seen', uid)
    return waiting.reduce((sum, { friend }) => sum + this.unread(uid, Number(friend)), 0)
  }

  private own(uid: number, messageid: number): Message {
    const message = this.parts.messages.get(messageid)
    // A missing message and somebody else's get the same answer, which doesn't tell whether the id
    // exists.
    if (!message || !friendIn(message.chat, uid)) throw refuse('没有这条消息', errnoNotFound)
    return message
  }
}

export function chatRow(message: Message, address: string): ChatRow {
  const { id, uid, type, at, previous } = message
  return { messageid: id, uid1: uid, content: sentContent(message, address), type, addtime: at, previd: previous }
}

/** The same for both. */
function chatOf(one: number, other: number): string {
  // 1002 and 1001 give u:1001:1002, whichever of them asks.
  return `u:${Math.min(one, other)}:${Math.max(one, other)}`
}

/** 0 when it isn't his chat. */
function friendIn(chat: string, uid: number): number {
  // For u:1001:1002 and 1001 this gives 1002; for 1003, or a chat of another kind, 0.
  const [kind, ...people] = chat.split(':')
  return kind === 'u' && people.includes(String(uid)) ? Number(people.find((one) => one !== String(uid))) : 0
}

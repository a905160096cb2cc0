import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { messagePreview } from '@/core/protocol/message-preview'
import { parseShareCard } from '@/core/protocol/share-card'
import { readPicture } from '../common/picture'
import type { Uploads } from '../common/uploads'
import { wholeAddress } from '../core/addresses'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { PlayedGames } from '../records/played-games'
import { checkWords } from '../common/moderation'

export interface Message {
  id: number
  /** What it was said in: `PrivateChats` and `GroupChats` name their chats. */
  chat: string
  uid: number
  type: ChatMessageType
  at: number
  sendid?: string
  /** The one before it in its chat, 0 for the first. */
  previous: number
  /** Of a picture the path below the service's address. */
  content: string
}

export interface Part extends Page {
  before?: number
  after?: number
}

export interface Draft {
  type: ChatMessageType
  content: string
  /** The sender's name for the message: the same one is kept once. */
  sendid?: string
  /** Where it was sent from, as in requests. */
  asker?: string
}

interface Parts {
  playedGames: PlayedGames
  uploads: Uploads
}

const longestText = 5000
const previewLength = 100

/** Everything that was said, in the order in which it arrived. */
export class Messages {
  private readonly core: Core
  private readonly playedGames: PlayedGames
  private readonly uploads: Uploads
  private readonly rows: Table<Omit<Message, 'id'> & { id?: number }>

  /** What is kept of a message that may be sent. */
  private readonly kept: Readonly<Record<ChatMessageType, (content: string, uid: number) => string>> = {
    [messageTypes.text]: (content) => keptText(content),
    [messageTypes.picture]: (content) => this.uploads.add(readPicture(content)),
    [messageTypes.card]: (content, uid) => this.keptCard(content, uid),
  }

  constructor(core: Core, { playedGames, uploads }: Parts) {
    this.core = core
    this.playedGames = playedGames
    this.uploads = uploads
    this.rows = core.store.table('message')
  }

  get(id: number): Message | undefined {
    const row = this.rows.get({ id })
    return row && { ...row, id }
  }

  /** The message that came under this name before: its answer was lost on the way. */
  sentBefore(uid: number, { sendid }: Draft): Message | undefined {
    const row = sendid ? this.rows.get({ uid, sendid }) : undefined
    return row?.id ? { ...row, id: row.id } : undefined
  }

  add(chat: string, uid: number, { type, content, sendid }: Draft, at = seconds(this.core.clock)): Message {
    const previous = Number(this.core.store.row('select max(id) as id from message where chat = ?', chat)?.id)
    const message = { chat, uid, type, at, sendid, previous, content: this.kept[type](content, uid) }
    return { ...message, id: this.rows.put(message) }
  }

  /** Newest first, without those that the reader has hidden. */
  page(chat: string, reader: number, { limit, offset, before = Number.MAX_SAFE_INTEGER, after }: Part): Message[] {
    const rows = this.core.store.rows(
      `select id from message where chat = ? and id < ? and id > ?
       and not exists (select 1 from hidden_message where uid = ? and message = id)
       order by id ${after === undefined ? 'desc' : 'asc'} limit ? offset ?`,
      chat, before, after ?? 0, reader, limit, offset,
    )
    const ids = rows.map(({ id }) => Number(id)).sort((a, b) => b - a)
    return ids.flatMap((id) => this.get(id) ?? [])
  }

  hide(id: number, uid: number): void {
    this.core.store.write('insert or ignore into hidden_message (uid, message) values (?, ?)', uid, id)
  }

  /** What others have said since, as far as the reader hasn't hidden it. */
  countSince(chat: string, reader: number, id: number): number {
    const row = this.core.store.row(
      `select count(*) as n from message where chat = ? and id > ? and uid <> ?
       and not exists (select 1 from hidden_message h where h.uid = ? and h.message = message.id)`,
      chat, id, reader, reader,
    )
    return Number(row?.n)
  }

  private keptCard(content: string, uid: number): string {
    const card = parseShareCard(content)
    if (!card) throw refuse('分享内容无效')
    if (card.kind === 'chess') this.playedGames.share(Number(card.id), uid)
    return keptText(content, `${card.title} ${card.desc}`)
  }
}

/** `words` is what people read of it. */
function keptText(content: string, words = content): string {
  if (content.length > longestText) throw refuse(`消息不能超过 ${longestText} 个字`)
  checkWords(words)
  // Half a character has no address form, and would make a whole page of history unreadable.
  const text = content.trim().replace(/\p{Cs}/gu, '\ufffd')
  if (!text) throw refuse('不能发送空白消息')
  return text
}

/** One line for a list of chats. */
export function previewOf(message: Message): string {
  return messagePreview(message).slice(0, previewLength).replace(/\p{Cs}/gu, '')
}

const sentForms: Readonly<Record<ChatMessageType, (content: string, address: string) => string>> = {
  [messageTypes.text]: (content) => content,
  [messageTypes.picture]: wholeAddress,
  [messageTypes.card]: (content) => content,
}

/** For an app that knows the service by this address. */
export function sentContent({ type, content }: Pick<Message, 'type' | 'content'>, address: string): string {
  return sentForms[type](content, address)
}

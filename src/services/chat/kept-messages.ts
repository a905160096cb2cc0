import { isPlainObject, memberOf, record, textOf } from '@/core/json'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { files } from '@/kit/files/files'
import { itemKeys } from '@/kit/storage'
import { currentUid, stored } from '@/utils/stored'

/** Whom a message goes to, as far as the app knows. */
export interface Partner {
  nickname: string
  avatar: string
}

/** What a user has sent and the service hasn't taken yet. */
export interface Outgoing {
  /** Counts up, also over restarts. */
  id: number
  /** However often it is sent, it arrives once. */
  sendid: string
  uid: string
  /** Names the chat among all of the user's. */
  chat: string
  /** Lists name the chat by him as long as there is no line. */
  to: Partner
  content: string
  type: ChatMessageType
  /** Unix seconds. */
  addtime: number
  /** Why the service refused it; "" while it is on its way. */
  fault: string
  /** The device has no room for it: it goes when the app ends. */
  unkept?: boolean
}

const prefix = '__velk_outbox__:'

function placeOf(sendid: string) {
  return stored(`${prefix}${sendid}`, { read: readOutgoing })
}

/** Among the other values a few pictures would leave no room for anything. */
const pictureOf = ({ sendid }: Outgoing): string => `messages/${sendid}`

/** In their order; the pictures follow by `keptPicture`. */
export function keptMessages(): Outgoing[] {
  const messages = itemKeys().filter((key) => key.startsWith(prefix)).map((key) => placeOf(key.slice(prefix.length)).read())
  return messages.filter((message) => message !== null).sort((a, b) => a.id - b.id)
}

export function hasKeptMessages(): boolean {
  const own = currentUid()
  return own !== '' && keptMessages().some(({ uid, fault }) => uid === own && !fault)
}

/** False: there is no room. */
export async function keepMessage(message: Outgoing): Promise<boolean> {
  const place = placeOf(message.sendid)
  if (message.type === messageTypes.picture && files.available) {
    try {
      await files.write(pictureOf(message), new TextEncoder().encode(message.content), 0)
      place.write({ ...message, content: '' })
      return place.kept()
    } catch (error) {
      console.warn('[chat]', error)
    }
  }
  place.write(message)
  return place.kept()
}

/** "" when it is gone: another window of the app has sent it. */
export async function keptPicture(message: Outgoing): Promise<string> {
  const address = await files.address(pictureOf(message))
  return address && (await fetch(address)).text()
}

export function forgetMessage(message: Outgoing): void {
  placeOf(message.sendid).remove()
  if (message.type === messageTypes.picture) void files.remove(pictureOf(message))
}

function readOutgoing(value: unknown): Outgoing | null {
  if (!isPlainObject(value)) return null
  const { id, sendid, uid, chat, to, content, type, addtime, fault } = value
  const { nickname, avatar } = record(to)
  return {
    id: Number(id), sendid: textOf(sendid), uid: textOf(uid), chat: textOf(chat), content: textOf(content),
    to: { nickname: textOf(nickname), avatar: textOf(avatar) },
    type: memberOf(Object.values(messageTypes), type) ?? messageTypes.text, addtime: Number(addtime), fault: textOf(fault),
  }
}

import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { serializeShareCard, type ShareCard } from '@/core/protocol/share-card'
import { toUserErrorText } from '@/network/user-error-text'
import type { ChatSent } from '@/services/chat/chat-session'

/** The chat with somebody, as far as one writes there. */
export interface ChatWith {
  send(content: string, type?: ChatMessageType): Promise<ChatSent>
}

export interface Delivery {
  /** How many friends have the card. */
  sent: number
  /** What went wrong, one text for each friend. */
  failures: string[]
}

/** Sends the card, and the note after it, to one friend after another. */
export async function deliverCard(card: ShareCard, note: string, uids: readonly string[], chatWith: (uid: string) => ChatWith): Promise<Delivery> {
  const delivery: Delivery = { sent: 0, failures: [] }
  for (const uid of new Set(uids.map((one) => one.trim()).filter(Boolean))) {
    const chat = chatWith(uid)
    const failure = await attempt(() => chat.send(serializeShareCard(card), messageTypes.card), '发送失败')
    if (!failure) delivery.sent++
    const reason = failure || (note && (await attempt(() => chat.send(note), '留言发送失败')))
    if (reason) delivery.failures.push(reason)
  }
  return delivery
}

/** Why it failed; "" when it didn't. */
async function attempt(send: () => Promise<ChatSent>, fallback: string): Promise<string> {
  try {
    const { ok, envelope } = await send()
    return ok ? '' : envelope.message || fallback
  } catch (error) {
    return toUserErrorText(error, fallback)
  }
}

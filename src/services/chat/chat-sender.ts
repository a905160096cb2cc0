/*
 * Builds a send function that remembers the last draft without a reply. If asking fails, it waits
 * for the connection and asks once more with the same sendid; if that fails too, send rejects and
 * the draft stays remembered.
 */
import type { FieldsOf } from '@/core/json'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { dataOf } from '@/network/api/api-reply'
import type { ChatMessage } from '@/network/talk/message-rows'
import { randomText } from '@/utils/random-text'
import type { ChatSent } from './chat-session'

interface Draft {
  type: ChatMessageType
  content: string
  sendid: string
}

interface ChatSenderOptions<Row> {
  ensureConnected(): Promise<void>
  ask(draft: Draft): Promise<ResultRecord<Row>>
  read(row: FieldsOf<Row>): ChatMessage
}

/** Tries once more on a line that is back; the same message, sent again after all, arrives once. */
export function createChatSender<Row>({ ensureConnected, ask, read }: ChatSenderOptions<Row>) {
  /** Nobody knows whether it has arrived. */
  let unanswered: Draft | null = null
  return async function send(content: string, type: ChatMessageType = messageTypes.text, sendid?: string): Promise<ChatSent> {
    // The same text and type sent again after such a failure takes over the old sendid; any other
    // message gets a new one.
    const before = unanswered?.content === content && unanswered.type === type ? unanswered.sendid : null
    const draft = { type, content, sendid: sendid ?? before ?? randomText(16) }
    unanswered = draft
    const envelope = await ask(draft).catch(() => ensureConnected().then(() => ask(draft)))
    // Any reply settles the draft, even a refusal, so repeating the text afterwards makes a new
    // message.
    unanswered = null
    const ok = succeeded(envelope)
    return { ok, message: ok ? read(dataOf(envelope)) : null, envelope }
  }
}

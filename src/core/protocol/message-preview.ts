/*
 * Turns a chat message into its preview through a table keyed by message type; a type added to
 * ChatMessageType without an entry here doesn't compile.
 */
import { messageTypes, type ChatMessageType } from './chat'
import { shareCardPreviewText } from './share-card'

const previews: Readonly<Record<ChatMessageType, (content: string) => string>> = {
  [messageTypes.text]: (content) => content,
  [messageTypes.picture]: () => '[图片]',
  [messageTypes.card]: shareCardPreviewText,
}

/** One line for a list of chats. */
export function messagePreview({ type, content }: { type: ChatMessageType; content: string }): string {
  return previews[type](content)
}

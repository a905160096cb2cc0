import type { ChatMessage } from '@/network/talk/message-rows'
import { formatDateTime, formatMonthDayTime } from '@/utils/dates'

type Said = Pick<ChatMessage, 'uid' | 'addtime'>

/** After so many seconds a conversation begins anew. */
const pauseSeconds = 120

/** Whether the time stands above a message that follows on `before`. */
export function isTimed(message: { addtime: number }, before: { addtime: number } | undefined): boolean {
  return !before || message.addtime - before.addtime > pauseSeconds
}

/** Whether a message goes on with what the same person has just said. */
export function goesOn(message: Said, before: Said | undefined): boolean {
  return message.uid === before?.uid && message.addtime - before.addtime < 60
}

/** Unix seconds as a chat shows them. */
export function messageTime(seconds: number, now = new Date()): string {
  if (!seconds) return ''
  const date = new Date(seconds * 1000)
  if (date.toDateString() === now.toDateString()) return formatDateTime(seconds, 'HH:mm')
  return date.getFullYear() === now.getFullYear() ? formatMonthDayTime(date) : formatDateTime(seconds)
}

/** The same for a list of chats, where there is less room. */
export function chatListTime(seconds: number, now = new Date()): string {
  if (!seconds) return ''
  const date = new Date(seconds * 1000)
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)
  if (date.toDateString() === now.toDateString()) return formatDateTime(seconds, 'HH:mm')
  if (date.toDateString() === yesterday.toDateString()) return `昨天 ${formatDateTime(seconds, 'HH:mm')}`
  if (date.getFullYear() === now.getFullYear()) return `${date.getMonth() + 1}月${date.getDate()}日`
  return formatDateTime(seconds, 'YYYY-MM-DD')
}

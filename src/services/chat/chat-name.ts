import { memberOf } from '@/core/json'
import { groupTypes, type GroupType } from '@/core/protocol/chat'

/** Who talks there: the user with one friend, or a group. */
export interface ChatPlace {
  type: 'user' | GroupType
  /** Names it among those of its type: the friend's uid, the lesson's or the club's id. */
  channel: string
}

/** Names a chat among all of the user's. */
export function formatChatName({ type, channel }: ChatPlace): string {
  return `${type} ${channel}`
}

export function parseChatName(name: string): ChatPlace {
  const [type, ...channel] = name.split(' ')
  return { type: memberOf(groupTypes, type) ?? 'user', channel: channel.join(' ') }
}

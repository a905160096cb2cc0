import { isKeyOf } from '@/core/json'
import type { NoticeChannel } from '@/core/protocol/chat'

/** Who writes to everybody, and the picture he has. */
const channels: Readonly<Record<NoticeChannel, { name: string; avatar: string }>> = {
  system: { name: '系统通知', avatar: '/static/messages/system.png' },
  vsko: { name: 'Zanqo象棋', avatar: '/static/messages/logo.png' },
  plenk: { name: '象棋Torvia', avatar: '/static/messages/logo_plenk.png' },
}

export function isNoticeChannel(type: string): type is NoticeChannel {
  return isKeyOf(channels, type)
}

interface ChatRow {
  type: string
  nickname?: string
  avatar?: string
}

/** Somebody the user writes with, or a channel, as a list shows him. */
export function chatFace({ type, nickname = '', avatar = '' }: ChatRow): { name: string; avatar: string } {
  if (type === 'user') return { name: nickname || '棋友', avatar }
  const known = isNoticeChannel(type) ? channels[type] : { name: '通知', avatar }
  return { name: nickname || known.name, avatar: known.avatar }
}

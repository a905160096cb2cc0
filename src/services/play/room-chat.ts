import type { RoomChatLine } from '@/core/protocol/room'

export interface RoomChatMessage {
  /** When it came, in milliseconds. */
  ts: number
  uid: string
  /** 0 red, 1 black; null for whoever watches. */
  chairId: 0 | 1 | null
  nickname: string
  /** Of a ready phrase, or "img" and the name of an emoji; else "". */
  name: string
  content: string
}

const keptLines = 60

export function normalizeRoomChatMessage(row: RoomChatLine, ts: number): RoomChatMessage {
  const chairId = String(row.chairId ?? '')
  return {
    ts,
    uid: String(row.uid ?? ''),
    chairId: chairId === '0' ? 0 : chairId === '1' ? 1 : null,
    nickname: String(row.nickname ?? ''),
    name: String(row.name ?? ''),
    content: String(row.content ?? ''),
  }
}

export function lastLines(lines: readonly RoomChatMessage[]): RoomChatMessage[] {
  return lines.slice(-keptLines)
}

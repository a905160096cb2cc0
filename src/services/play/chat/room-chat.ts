import { textOf } from '@/core/json'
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
  const chairId = textOf(row.chairId)
  return {
    ts,
    uid: textOf(row.uid),
    chairId: chairId === '0' ? 0 : chairId === '1' ? 1 : null,
    nickname: textOf(row.nickname),
    name: textOf(row.name),
    content: textOf(row.content),
  }
}

export function lastLines(lines: readonly RoomChatMessage[]): RoomChatMessage[] {
  return lines.slice(-keptLines)
}

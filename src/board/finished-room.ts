import { isPlainObject } from '@/core/json'
import { readItem, removeItem, writeItem } from '@/kit/storage'

export const roomFinishedKey = '__room_finished'

const freshMs = 10 * 60_000

/** After a game's end, or when the server refuses the room; never after a failed connection. */
export function markRoomFinished(roomId: string | number): void {
  writeItem(roomFinishedKey, JSON.stringify({ rid: String(roomId), ts: Date.now() }))
}

export function clearRoomFinished(): void {
  removeItem(roomFinishedKey)
}

/** Whether this room's game has just ended. The mark is gone then: the next try enters the room. */
export function takeRoomFinished(roomId: string | number): boolean {
  const mark = readMark()
  if (String(roomId) === '' || mark?.rid !== String(roomId) || Date.now() - Number(mark.ts) >= freshMs) return false
  clearRoomFinished()
  return true
}

function readMark(): Record<string, unknown> | null {
  try {
    const mark: unknown = JSON.parse(String(readItem(roomFinishedKey)))
    return isPlainObject(mark) ? mark : null
  } catch {
    return null
  }
}

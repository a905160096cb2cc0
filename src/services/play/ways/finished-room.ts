import { isPlainObject, parseJsonText } from '@/core/json'
import { stored } from '@/utils/stored'

const freshMs = 10 * 60_000

const finishedRoom = stored('__room_finished', {
  read(value) {
    const mark = parseJsonText(value)
    return isPlainObject(mark) ? { rid: String(mark.rid ?? ''), ts: Number(mark.ts) } : null
  },
  write: JSON.stringify,
})

/** After a game's end, or when the server refuses the room; never after a failed connection. */
export function markRoomFinished(roomId: string | number): void {
  finishedRoom.write({ rid: String(roomId), ts: Date.now() })
}

export function clearRoomFinished(): void {
  finishedRoom.remove()
}

/** Whether this room's game has just ended. The mark is gone then: the next try enters the room. */
export function takeRoomFinished(roomId: string | number): boolean {
  const mark = finishedRoom.read()
  if (String(roomId) === '' || mark?.rid !== String(roomId) || !(Date.now() - mark.ts < freshMs)) return false
  clearRoomFinished()
  return true
}

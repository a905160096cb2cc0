import { isPlainObject, parseJsonText } from '@/core/json'
import { formatPosition, parsePosition, type Position } from '@/rules/position'
import { numberOr } from '@/rules/value'
import { stored } from '@/utils/stored'

const freshMs = 600_000

const editedFen = stored('aiEditFenResult', {
  read(value): { fen: string; ts: number } {
    const result = parseJsonText(value)
    return isPlainObject(result) ? { fen: String(result.fen ?? ''), ts: numberOr(result.ts, 0) } : { fen: '', ts: 0 }
  },
  write: JSON.stringify,
})

/** The start position that the user has set up; false when the device can't keep it. */
export function writeEditedPosition(position: Position): boolean {
  return editedFen.write({ fen: `${formatPosition(position)} - - 0 0`, ts: Date.now() })
}

/** Once; null when there is none, or one that is too old to be meant. */
export function takeEditedPosition(): Position | null {
  const { fen, ts } = editedFen.take()
  return fen && Date.now() - ts <= freshMs ? parsePosition(fen) : null
}

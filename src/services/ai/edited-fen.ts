import { isPlainObject, parseJsonText } from '@/core/json'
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

/** The start position that the user has set up, with its side to move; false when the device can't keep it. */
export function writeEditedFen(fen: string): boolean {
  return editedFen.write({ fen: `${fen} - - 0 0`, ts: Date.now() })
}

/** Once; "" when there is none, or one that is too old to be meant. */
export function takeEditedFen(): string {
  const { fen, ts } = editedFen.take()
  return Date.now() - ts <= freshMs ? fen : ''
}

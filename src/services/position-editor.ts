import { isPlainObject, parseJsonText } from '@/core/json'
import { formatPosition, parsePosition, type Position } from '@/rules/position'
import { numberOr } from '@/rules/value'
import { navigatePage } from '@/utils/navigation'
import { stored } from '@/utils/stored'

const freshMs = 600_000

const editedFen = stored('aiEditFenResult', {
  read(value): { fen: string; ts: number } {
    const result = parseJsonText(value)
    return isPlainObject(result) ? { fen: String(result.fen ?? ''), ts: numberOr(result.ts, 0) } : { fen: '', ts: 0 }
  },
  write: JSON.stringify,
})

/** Opens the page on which the user sets one up; `takeEditedPosition` has it when he comes back. */
export function openPositionEditor(position: Position | null, turned = false): void {
  const query = position ? `?fen=${encodeURIComponent(formatPosition(position))}${turned ? '&reverse=1' : ''}` : ''
  void navigatePage(`/pages/play/ai-fen-edit${query}`)
}

/** The position that the user has set up; false when the device can't keep it. */
export function writeEditedPosition(position: Position): boolean {
  return editedFen.write({ fen: `${formatPosition(position)} - - 0 0`, ts: Date.now() })
}

/** Once; null when there is none, or one that is too old to be meant. */
export function takeEditedPosition(): Position | null {
  const { fen, ts } = editedFen.take()
  return fen && Date.now() - ts <= freshMs ? parsePosition(fen) : null
}

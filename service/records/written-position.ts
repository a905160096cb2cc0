import { validateFenText } from '@/rules/fen'
import { badRequest } from '../core/refusal'
import { needed } from '../wire/input'

/** A position that somebody keeps, written anew; no game need lead to it. */
export function writtenPosition(value: unknown): string {
  const { valid, error, boardPart, side } = validateFenText(needed(value, 200))
  if (!valid) throw badRequest(error)
  return `${boardPart} ${side}`
}

import { formatPosition } from '@/rules/position'
import { checkPositionText } from '@/rules/position-text'
import { badRequest } from '../core/refusal'
import { needed } from '../wire/input'

/** A position that somebody keeps, written anew; no game need lead to it. */
export function writtenPosition(value: unknown): string {
  const { position, error } = checkPositionText(needed(value, 200))
  if (!position) throw badRequest(error)
  return formatPosition(position)
}

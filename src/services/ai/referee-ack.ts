/*
 * Turns the untyped referee block of a reply or push into a typed answer, or null when the block
 * or its state is unknown, so that callers need to handle only four states.
 */
import { isPlainObject } from '@/core/json'
import { parseRefereeVerdict, type RefereeVerdict } from '@/rules/referee-verdict'
import { numberOr } from '@/rules/value'

/** What the service's referee says to a position. */
export type RefereeAck =
  | { state: 'play'; idx: number | null; warning: string }
  | { state: 'over'; idx: number | null; over: RefereeVerdict }
  | { state: 'resync'; mmMoves: string[] }
  | { state: 'off' }

/** Null for anything that isn't a referee's block. */
export function parseRefereeAck(block: unknown): RefereeAck | null {
  if (!isPlainObject(block)) return null
  const idx = numberOr(block.idx, null)
  switch (block.state) {
    case 'play':
      return { state: 'play', idx, warning: isPlainObject(block.warn) ? String(block.warn.message ?? '') : '' }
    case 'over': {
      // An end whose verdict can't be read makes the whole answer null; it is not passed on as an
      // end without a result.
      const over = parseRefereeVerdict(block.over)
      return over && { state: 'over', idx, over }
    }
    case 'resync':
      return { state: 'resync', mmMoves: readServerMoves(block.mmMoves) }
    case 'off':
      return { state: 'off' }
    default:
      return null
  }
}

export function readServerMoves(moves: unknown): string[] {
  return Array.isArray(moves) ? moves.map(String) : []
}

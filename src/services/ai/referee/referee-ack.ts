/*
 * Turns the untyped block that the service sends about a position into one of four shapes told
 * apart by `state`, so that callers needn't look at raw fields. An unknown `state` gives null.
 */
import { record, textOf } from '@/core/json'
import type { RefereeBlock, RefereeWarning } from '@/core/protocol/engine'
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
  const { state, idx: asked, warn, over, mmMoves } = record<RefereeBlock>(block)
  const idx = numberOr(asked, null)
  switch (state) {
    case 'play':
      return { state, idx, warning: textOf(record<RefereeWarning>(warn).message) }
    case 'over': {
      const verdict = parseRefereeVerdict(over)
      // A verdict that can't be read makes the whole block null, so no end is reported without
      // one.
      return verdict && { state, idx, over: verdict }
    }
    case 'resync':
      return { state, mmMoves: readServerMoves(mmMoves) }
    case 'off':
      return { state }
    default:
      return null
  }
}

/**
 * Anything but an array counts as no moves; entries become strings without a check that they are
 * moves.
 */
export function readServerMoves(moves: unknown): string[] {
  return Array.isArray(moves) ? moves.map(String) : []
}

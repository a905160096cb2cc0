import { record, textOf } from '@/core/json'
import type { RefereeOver } from '@/core/protocol/engine'

/** The engine's side has no move left: the game is over. */
export const bestMoveEndPattern = /^(?:checkmate|stalemate|slatemate|none)$/

export interface RefereeVerdict {
  /** 1 red wins, 2 black wins, 3 draw. */
  result: 1 | 2 | 3
  reason: string
  /** The server's record of the game, 0 when there is none. */
  chessid: string | number
  flags: string
}

export function parseRefereeVerdict(value: unknown): RefereeVerdict | null {
  const { result: sent, reason, chessid, flags } = record<RefereeOver>(value)
  const result = ([1, 2, 3] as const).find((known) => known === Number(sent))
  if (!result) return null
  return {
    result,
    reason: textOf(reason),
    chessid: typeof chessid === 'number' || typeof chessid === 'string' ? chessid || 0 : 0,
    flags: Array.isArray(flags) ? flags.join(',') : textOf(flags),
  }
}

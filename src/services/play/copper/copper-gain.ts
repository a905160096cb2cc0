import { numberOf, record } from '@/core/json'
import type { GameEndPush } from '@/core/protocol/room'
import type { Side } from '@/rules/board'
import { numberOr } from '@/rules/value'

/** The coins that a game has brought. */
export interface CopperGain {
  gain: number
  multiple: number
  /** The day's limit was reached. */
  capped: boolean
  /** Of the game's record. */
  chessid: number
}

type EndData = GameEndPush['plenk_game_end_data']

export function parseCopperGain({ copper, chessid }: Pick<EndData, 'copper' | 'chessid'>, side: Side): CopperGain | null {
  const coins = record<NonNullable<EndData['copper']>[Side]>(copper?.[side])
  const gain = numberOr(coins.gain, null)
  if (gain === null) return null
  return { gain, multiple: numberOf(coins.multiple) || 1, capped: numberOf(coins.capped) === 1, chessid: numberOf(chessid) }
}

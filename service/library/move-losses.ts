import { readBase } from './base-files'

/** Whoever follows an arrow or the opening book must not lose more by a move. */
export const mostLost = 50

let known: Map<string, Readonly<Record<string, number>>> | undefined

/** What a move loses by a look at depth 14 or more; undefined for those that few have played, which nobody has checked. */
export function lossOfMove(position: string, move: string): number | undefined {
  known ??= new Map(readBase('losses').map(({ position: key, losses }) => [key, losses]))
  return known.get(position)?.[move]
}

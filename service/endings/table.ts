import type { Lineups } from './lineups'

/**
 * The outcome of every position of two armies, a byte each: for the first to move, then for the second. Both are stored
 * by the first's line-ups, mirror images once, and then by the second's.
 */
export interface EndingTable {
  first: Lineups
  second: Lineups
  codes: Uint8Array
}

// A code is a distance to the end in plies, and 1: odd for a loss of the side to move, even for a win.
export const impossible = 0
export const lost = 1
export const longest = 252
export const drawn = 255
// While a table is made these two are draws as well: one that has lost a way to hold it, and one that endless checks hold, perhaps.
export const doubtful = 253
export const suspect = 254

export function tableSize(first: Lineups, second: Lineups): number {
  return 2 * first.half * second.size
}

export function codePlace({ first, second }: Pick<EndingTable, 'first' | 'second'>, one: number, other: number): number {
  return one < first.half ? one * second.size + other : first.mirror[one]! * second.size + second.mirror[other]!
}

/** What a move leads to when it takes the last piece that the table doesn't tell. */
export function codeAt(table: EndingTable, one: number, other: number, firstMoves: boolean): number {
  return table.codes[codePlace(table, one, other) + (firstMoves ? 0 : table.codes.length / 2)]!
}

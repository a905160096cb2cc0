import { readBase } from './base-files'

let known: Map<string, readonly string[]> | undefined

/** Many have played the move, and nobody should follow them. */
export function isBlunder(position: string, move: string): boolean {
  known ??= new Map(readBase('blunders').map(({ position: key, moves }) => [key, moves]))
  return known.get(position)?.includes(move) ?? false
}

/** How strong an engine finds somebody's moves, from 1 to 8, by the shares of them that it would have played too; null without a game. */
export function engineStrength(shares: readonly number[]): number | null {
  return shares.length > 0 ? 1 + (7 * shares.reduce((sum, share) => sum + share, 0)) / shares.length : null
}

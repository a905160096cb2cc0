/** From here on a game is decided, and nobody looks for the best move. */
const decided = 600
/** A blunder says no more than a mistake. */
const greatestLoss = 300
/** The first moves everybody knows. */
const knownPlies = 10
const [strongest, weakest] = [8, 1]
/** What the strongest loses with each move, and how much more makes a grade less. */
const [leastLoss, lossPerGrade] = [16, 6]

/** What each move of a side has lost by the scores of a game, as red sees them; `first` is 0 for red, 1 for black. */
export function lossesOf(scores: readonly number[], first: 0 | 1): number[] {
  const losses: number[] = []
  for (let ply = knownPlies + first; ply + 1 < scores.length; ply += 2) {
    const [before, after] = [scores[ply] ?? 0, scores[ply + 1] ?? 0]
    if (Math.abs(before) <= decided) losses.push(Math.max(0, Math.min(greatestLoss, first === 0 ? before - after : after - before)))
  }
  return losses
}

/** How strong somebody's moves are, from 1 to 8; null without any. */
export function strengthOfLosses(losses: readonly number[]): number | null {
  if (losses.length === 0) return null
  const mean = losses.reduce((sum, loss) => sum + loss, 0) / losses.length
  return Math.round(100 * Math.max(weakest, Math.min(strongest, strongest - (mean - leastLoss) / lossPerGrade))) / 100
}

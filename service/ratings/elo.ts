const most = 32

/** What a rated game changes: the one gains what the other loses. `score` is 1 for a win, 0.5 for a draw, 0 for a loss. */
export function ratingChange(own: number, other: number, score: number): number {
  const expected = 1 / (1 + 10 ** ((other - own) / 400))
  return Math.round(most * (score - expected))
}

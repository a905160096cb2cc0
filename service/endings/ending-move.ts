export interface EndingMove {
  /** In coordinates. */
  move: string
  /** For the side that plays it. */
  result: 'win' | 'draw' | 'loss'
  /** To the end of the game; 0 for a draw. */
  plies: number
}

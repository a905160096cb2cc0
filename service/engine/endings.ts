import type { Position } from './position'

export interface EndingMove {
  /** In coordinates. */
  move: string
  /** For the side that plays it. */
  result: 'win' | 'draw' | 'loss'
  /** To the end of the game; 0 for a draw. */
  plies: number
}

/** Positions with few pieces whose outcome is known for certain. */
export interface Endings {
  /** All moves, the best first; null for a position that isn't among them. */
  find(position: Position): readonly EndingMove[] | null
}

export const noEndings: Endings = { find: () => null }

import type { Position } from '@/rules/position'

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
  /** All moves, the best first; null for a position that isn't among them, or not yet. */
  find(position: Position): readonly EndingMove[] | null
  /** Whether it is one of those that people come for: `find` may still need its time, or leave it to an engine. */
  knows(position: Position): boolean
}

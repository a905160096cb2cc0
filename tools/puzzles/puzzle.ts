export type Source = 'attack' | 'variation' | 'game' | 'check'

/** A proved position: red, to move, mates by checks alone in `mate` moves and cannot win sooner. */
export interface Find {
  position: string
  mate: number
  source: Source
  /** The position this one was made from, its own for a fresh find. */
  family: string
}

/** The first moves that win within the length of the mate. */
export interface Keys {
  keys: string[]
  /** How many of them give no check. */
  quietKeys: number
  /** Whether one that gives check takes a piece. */
  captures: boolean
}

export type Puzzle = Find & Keys

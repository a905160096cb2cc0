import type { SearchedPosition } from './position'

/** A task for an engine; it ends with the first limit that it reaches. */
export interface Search {
  position: SearchedPosition
  /** How many of the best moves are wanted. */
  multiPv: number
  depth?: number
  nodes?: number
  /** Milliseconds. */
  movetime?: number
  /** Only these first moves are searched, in coordinates. */
  only?: readonly string[]
  /** Searches without what earlier ones left in memory: so a level is as strong as it was measured. */
  fresh?: boolean
  /** Hears the best line of each finished depth as soon as it is known. */
  hear?(line: Line): void
}

/** A line of play in coordinates, best for both sides. */
export interface Line {
  depth: number
  /** For the side to move: 30000 less the plies to mate, else about hundredths of a pawn, 29000 at most. */
  score: number
  moves: string[]
  /** A limit ended the search below these moves: there may be only one or two. */
  unfinished?: true
}

/** The lines of one depth, best first. */
export type Lines = readonly Line[]

export interface Engine {
  /** It has been opened, which takes a second or more; rejects when that fails. */
  readonly ready: Promise<void>
  /** One at a time. Answers the lines of each depth, the deepest last. */
  search(search: Search): Promise<Lines[]>
  /** The running search ends at once, with what it has. */
  stop(): void
  close(): void
}

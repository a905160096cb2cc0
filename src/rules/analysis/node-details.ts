/** One depth of the engine's search. */
export interface EngineLine {
  depth: number
  /** From red's point of view. */
  score: number | null
  scoreDisplay: string
  steps: string[]
  /** The moves in words, found when it is read: most lines are never shown. */
  readonly lineStr: string
}

/** A move of an opening library with the games it was played in. */
export interface LibraryRow {
  step4: string
  moveCn: string
  win: number
  draw: number
  loss: number
  score: number | null
  /** An arrow or the computer may follow it. */
  isFollowed: boolean
}

/** A move of an ending table; `sha` counts the moves to mate, 0 for none. */
export interface EndingRow {
  step4: string
  moveCn: string
  resultText: string
  sha: number
}

/** Positions to practise against the computer. */

/** Start positions for games against the computer: by category, then by name. */
export type RobotLayout = Record<string, { actions: string[]; list: Record<string, { fen: string }> }>

/** The wins of one of the classic endings. */
export interface EndingProgressRow {
  item_id: string
  wins: number
  /** Moves of the shortest win. */
  best_moves: number
  /** In seconds. */
  updatetime: number
}

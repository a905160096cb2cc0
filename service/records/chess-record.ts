import type { RecordOrigin } from '@/core/protocol/records'
import type { BySide, GameReport } from '@/core/protocol/room'
import type { NodeNote } from '@/rules/tree/build-tree'

/** What may be long, and is read only when somebody opens the record. */
export interface RecordTree {
  /** All lines: digits, id, parent's id and index of each move; missing while there is only one. */
  tree?: string
  /** By the ids of moves, 0 for the first position. */
  notes?: NodeNote[]
}

/** A kept game. */
export interface ChessRecord {
  id?: number
  /** Who may change it; nobody may change a game that the service judged. */
  maker?: number
  /** The players, as far as they are users. */
  red_uid?: number
  black_uid?: number
  origin: RecordOrigin
  /** 1 red won, 2 black won, 3 draw, 4 none. */
  result: number
  at: number
  /** 1 shows it to everybody. */
  open: 0 | 1
  title: string
  redname: string
  blackname: string
  /** Board part and side letter. */
  fen: string
  /** The longest line, four digits a ply. */
  line: string
  reason: string
  /** The app's name for its try to save a new record. */
  attempt?: string
  redgrade?: string
  blackgrade?: string
  /** By the plies played before, as red sees them. */
  scores?: (number | null)[]
  /** What an engine would have played in place of each move, four digits each, of a game that was kept with all its scores. */
  best?: string
  event?: { id: number; name: string }
  report?: BySide<GameReport>
  /** The shares of moves that an engine would have played too. */
  similar?: BySide<number>
}

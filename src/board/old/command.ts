import type { BoardPoint } from '@/rules/point'

/** Where a piece came from and went, as the view shows it; `to` is null while the piece is still sliding. */
export interface LastMoveMark {
  from: BoardPoint
  to: BoardPoint | null
}

export interface ReviewArrow {
  from: BoardPoint
  to: BoardPoint
  color?: string
  label?: string
}

export interface ReviewBadge {
  at: BoardPoint
  text: string
  kind?: string
  color?: string
}

export interface ReviewOverlay {
  arrows?: ReviewArrow[]
  /** Taken when `arrows` is missing or empty. */
  arrow?: ReviewArrow | null
  badge?: ReviewBadge | null
}

/** A kind of piece picked in the editor's tray, by its FEN letter. */
export interface TraySelection {
  ch: string
}

type Nothing = Record<string, never>

/**
 * Every command of the channel with its arguments. Selection, marks, highlights, arrows and halo are points of
 * the view as the user sees it; positions, moves and the editor's squares count from black's back rank.
 */
export interface BoardCommands {
  init: { width: number; height: number }
  setBoard: { fen: string; force: boolean }
  applyMove: { moveText: string; animate: boolean; durationMs: number; captureToTray: boolean }
  setInteractionOverlay: { selection: BoardPoint | null; hintPoints: BoardPoint[]; lastMove: LastMoveMark | null }
  setBoardViewFlip: { flip: boolean }
  setHighlights: { points: BoardPoint[] }
  setReviewOverlay: { overlay: ReviewOverlay | null }
  setTipsHalo: { point: BoardPoint | null }
  setEditorCell: { point: BoardPoint; pieceChar: string }
  setEditMode: { on: boolean }
  setEditSelection: { sel: TraySelection | null }
  editAnimateTrayPlacement: { spareChar: string; targetGrid: BoardPoint }
  editAnimateBoardToTray: { fromProto: BoardPoint; ch: string }
  refreshScale: Nothing
  repaint: Nothing
  destroy: Nothing
}

export type BoardCommandType = keyof BoardCommands

/** A command without its number, as a checkpoint's state lists it. */
export type BoardStateEntry<Type extends BoardCommandType = BoardCommandType> = {
  [Each in Type]: { type: Each; payload: BoardCommands[Each] }
}[Type]

export type BoardCommand = BoardStateEntry & { seq: number }

/** Rebuilds the whole view when its entries are applied in order. */
export interface BoardCheckpoint {
  seq: number
  init: BoardCommands['init']
  state: BoardStateEntry[]
  destroyed: boolean
}

/** One value of the page field `boardCmd`. Values may be skipped on their way: the checkpoint fills the gap. */
export interface BoardCommandMessage {
  /** Number of the newest command, the last of `log`. */
  seq: number
  /** One mirror's lifetime. */
  epoch: string
  /** The commands since the last microtask boundary, oldest first. */
  log: BoardCommand[]
  /** Null until the mirror has been initialised. */
  checkpoint: BoardCheckpoint | null
  /** Makes a repeated message a new value; readers ignore it. */
  _nudge?: number
}

/** What the board reports to its page: a point of the view, or a kind of piece in the editor's tray. */
export type BoardTap = BoardPoint | { spareChar: string }

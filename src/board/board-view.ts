import type { MovePoints } from '@/rules/move-text'
import type { BoardPoint } from '@/rules/point'

export interface BoardArrow {
  from: BoardPoint
  to: BoardPoint
  color?: string
  /** One or two characters at its head. */
  label?: string
}

export interface BoardBadge {
  at: BoardPoint
  /** "★" is drawn as a star. */
  text: string
  color: string
}

/** What a board shows. Squares are the board's (file 0-8, row 0 is black's back rank), whichever way it is turned. */
export interface BoardView {
  /** Only the board part is read; "" is an empty board. */
  position: string
  /** Black at the bottom. */
  turned?: boolean
  lastMove?: MovePoints | null
  /** A letter is a kind in the editor's tray. */
  picked?: BoardPoint | string | null
  targets?: readonly BoardPoint[]
  highlights?: readonly BoardPoint[]
  arrows?: readonly BoardArrow[]
  badge?: BoardBadge | null
  halo?: BoardPoint | null
  /** With trays: a piece that leaves the board lies there. */
  editing?: boolean
}

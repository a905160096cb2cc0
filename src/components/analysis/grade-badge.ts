import type { BoardBadge } from '@/board/board-view'
import type { MoveGrade } from '@/rules/analysis/move-grade'
import type { MovePoints } from '@/rules/move-text'

/** The arrow of the engine's move. */
export const bestColor = '#2ba346'

/** The badge of a graded move, on the square that it leads to. */
export function gradeBadge(move: MovePoints | null, grade: MoveGrade | null | undefined): BoardBadge | null {
  return move && grade ? { at: move.to, text: grade.grade || '★', color: grade.color } : null
}

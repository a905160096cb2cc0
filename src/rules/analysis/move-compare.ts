import type { Side } from '../board'
import { stepToChinese } from '../notation'
import type { Position } from '../position'
import type { TreeNode } from '../tree/tree-node'
import { gradeStepAt, type MoveGrade } from './move-grade'
import { scoreAfterBest } from './score-text'

/** A move, and how the engine would go on. */
export interface ComparedMove {
  moveCn: string
  score: number | null
  line: {
    /** Where it begins. */
    from: Position
    steps: readonly string[]
  }
}

export interface MoveCompare {
  /** What was played; its line goes on from there. */
  actual: ComparedMove & { grade: MoveGrade | null }
  /** What the engine would have played, with which its line begins; null when that is unknown or the same. */
  ai: ComparedMove | null
  /** The move was the engine's choice, one of the opening book, or as good as that choice when looked at closely. */
  redundant: boolean
  /** Who played it. */
  hold: Side
}

/** Sets the move that leads to a position of the line beside the engine's; null where there is none. */
export function compareMoveAt(line: readonly TreeNode[], idx: number): MoveCompare | null {
  const [before, after] = [line[idx - 1], line[idx]]
  if (!before || !after) return null
  const from = before.position
  const grade = gradeStepAt(line, idx)
  const bestScore = before.score === null ? null : scoreAfterBest(before.score)
  const isAsGood = after.score !== null && bestScore !== null && (from.side === 'red' ? after.score >= bestScore : after.score <= bestScore)
  const redundant = isAsGood || (grade !== null && (grade.isCorrect || grade.grade === '官'))
  const [best] = before.tipsStep
  const expected = before.computerDetail[0]?.steps ?? []
  return {
    actual: {
      moveCn: stepToChinese(from.board, after.step) || after.step,
      score: after.score ?? before.score,
      grade,
      line: { from: after.position, steps: after.computerDetail[0]?.steps ?? [] },
    },
    ai: best && !redundant
      ? {
          moveCn: stepToChinese(from.board, best) || best,
          score: bestScore,
          line: { from, steps: expected.length ? expected : [best] },
        }
      : null,
    redundant,
    hold: from.side,
  }
}

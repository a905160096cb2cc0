import { otherSide, type Side } from '../board'
import { stepToChinese } from '../notation'
import { sideToMoveAt } from '../tree/path-fens'
import { gradeStepAt, type MoveGrade } from './move-grade'
import type { ScoredLine } from './scored-line'

/** A move, and how the engine would go on. */
export interface ComparedMove {
  moveCn: string
  score: number | null
  line: {
    /** Where it begins: the board part, and the plies played before. */
    from: string
    ply: number
    steps: readonly string[]
  }
}

export interface MoveCompare {
  /** What was played; its line goes on from there. */
  actual: ComparedMove & { grade: MoveGrade | null }
  /** What the engine would have played, with which its line begins; null when that is unknown or the same. */
  ai: ComparedMove | null
  /** The move was the engine's choice or one of the opening book. */
  redundant: boolean
  /** Who played it. */
  hold: Side
}

/** Sets the move that leads to a position of the line beside the engine's; null where there is none. */
export function compareMoveAt(line: ScoredLine, idx: number): MoveCompare | null {
  const { nodes, mainBranchIds, stepFens, offSign } = line
  const [before, after] = [nodes[mainBranchIds[idx - 1]], nodes[mainBranchIds[idx]]]
  if (!before || !after) return null
  const [from, to] = [stepFens[idx - 1], stepFens[idx]]
  const grade = gradeStepAt({ ...line, idx })
  const redundant = grade !== null && (grade.isCorrect || grade.grade === '官')
  const [best] = before.tipsStep
  const [expected] = before.computerDetail
  return {
    actual: {
      moveCn: stepToChinese(from, after.step) || after.step,
      score: after.score ?? before.score,
      grade,
      line: { from: to, ply: idx, steps: after.computerDetail[0]?.steps ?? [] },
    },
    ai: best && !redundant
      ? {
          moveCn: stepToChinese(from, best) || best,
          score: expected?.score ?? before.score,
          line: { from, ply: idx - 1, steps: expected?.steps.length ? expected.steps : [best] },
        }
      : null,
    redundant,
    hold: otherSide(sideToMoveAt(idx, offSign)),
  }
}

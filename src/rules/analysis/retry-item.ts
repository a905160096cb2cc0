import type { Side } from '../board'
import { stepToChinese } from '../notation'
import type { Position } from '../position'
import type { TreeNode } from '../tree/tree-node'
import { gradeStepAt, type MoveGrade } from './move-grade'
import type { ReviewMistake } from './review-report'

/** A faulty move as an exercise: find a better one. */
export interface RetryItem extends ReviewMistake {
  /** Who played the move. */
  side: Side
  /** Before it. */
  position: Position
  step: string
  /** The same in words. */
  move: string
  grade: MoveGrade | null
  /** Of the position before it. */
  score: number
  /** The engine's move there, "" when it is unknown. */
  correctStep: string
}

export type RetryLists = Record<Side, RetryItem[]>

/** The exercises of each side: first its mistakes, then the kills that it missed. */
export function buildRetryLists(line: readonly TreeNode[], mistakes: readonly ReviewMistake[]): RetryLists {
  const items = mistakes.map((mistake): RetryItem => {
    const { id, type } = mistake
    const [before, { step }] = [line[id], line[id + 1]]
    const { position } = before
    return {
      ...mistake,
      side: type % 2 === 1 ? 'red' : 'black',
      position,
      step,
      move: stepToChinese(position.board, step) || step,
      grade: gradeStepAt(line, id + 1),
      score: before.score ?? 0,
      correctStep: before.tipsStep[0] ?? before.computerDetail[0]?.steps[0] ?? '',
    }
  })
  const of = (...types: ReviewMistake['type'][]) => items.filter(({ type }) => types.includes(type))
  return { red: [...of(3), ...of(1)], black: [...of(4), ...of(2)] }
}

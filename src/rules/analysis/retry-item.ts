import type { Side } from '../board'
import { stepToChinese } from '../notation'
import { gradeStepAt, type MoveGrade } from './move-grade'
import type { ReviewMistake } from './review-report'
import type { ScoredLine } from './scored-line'

/** A faulty move as an exercise: find a better one. */
export interface RetryItem extends ReviewMistake {
  /** Who played the move. */
  side: Side
  /** The position before it. */
  fen: string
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
export function buildRetryLists(line: ScoredLine, mistakes: readonly ReviewMistake[]): RetryLists {
  const { nodes, mainBranchIds, stepFens } = line
  const items = mistakes.map((mistake): RetryItem => {
    const { id, type } = mistake
    const [before, { step }] = [nodes[mainBranchIds[id]], nodes[mainBranchIds[id + 1]]]
    const fen = stepFens[id]
    return {
      ...mistake,
      side: type % 2 === 1 ? 'red' : 'black',
      fen,
      step,
      move: stepToChinese(fen, step) || step,
      grade: gradeStepAt({ ...line, idx: id + 1 }),
      score: before.score ?? 0,
      correctStep: before.tipsStep[0] ?? before.computerDetail[0]?.steps[0] ?? '',
    }
  })
  const of = (...types: ReviewMistake['type'][]) => items.filter(({ type }) => types.includes(type))
  return { red: [...of(3), ...of(1)], black: [...of(4), ...of(2)] }
}

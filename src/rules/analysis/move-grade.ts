import type { Side } from '../board'
import { toDigitMove } from '../move-text'
import type { TreeNode } from '../tree/tree-node'

/** "" is the engine's best move, "官" one of the opening book. */
export type GradeMark = '官' | '' | '优' | '良' | '中' | '差' | '错' | '漏'

export interface MoveGrade {
  grade: GradeMark
  color: string
  kind: 'good' | 'bad'
  isCorrect: boolean
}

export interface GradeInput {
  /** Scores before and after the move, as red sees them. */
  lastScore: number | null | undefined
  nodeScore: number | null | undefined
  /** Who made it. */
  mover: Side
  isCorrect: boolean
  isKjk: boolean
}

/** Who loses more of a forced mate has missed it, even where he still wins. */
export const missedMateLoss = 20_000

const gradeColors: Record<GradeMark, string> = {
  官: '#644227', '': '#2ba346', 优: '#2ba38e', 良: '#3388ff', 中: '#999999', 差: '#fe8905', 错: '#e52323', 漏: '#e52323',
}

function graded(grade: GradeMark, isCorrect: boolean): MoveGrade {
  return { grade, color: gradeColors[grade], kind: grade === '错' || grade === '漏' ? 'bad' : 'good', isCorrect }
}

export function gradeMove(input: GradeInput): MoveGrade | null {
  const { lastScore, nodeScore, mover, isCorrect, isKjk } = input
  if (isKjk) return graded('官', isCorrect)
  if (isCorrect) return graded('', true)
  if (typeof lastScore !== 'number' || typeof nodeScore !== 'number') return null
  if (!Number.isFinite(lastScore) || !Number.isFinite(nodeScore)) return null
  const view = mover === 'red' ? 1 : -1
  return graded(gradeOfLoss((lastScore - nodeScore) * view, lastScore * view > 29_000), false)
}

function gradeOfLoss(loss: number, wasForcedMate: boolean): GradeMark {
  if (loss > missedMateLoss && wasForcedMate) return '漏'
  if (loss > 200) return '错'
  if (loss > 150) return '差'
  if (loss > 100) return '中'
  return loss > 50 ? '良' : '优'
}

/** The grade of the move that leads to a position of a line, null while its scores are missing. */
export function gradeStepAt(line: readonly TreeNode[], idx: number): MoveGrade | null {
  const [previous, node] = [line[idx - 1], line[idx]]
  if (!node || !previous) return null
  const best = toDigitMove(previous.tipsStep[0])
  return gradeMove({
    lastScore: previous.score,
    nodeScore: node.score,
    mover: previous.position.side,
    isCorrect: best !== '' && best === toDigitMove(node.step),
    isKjk: node.isKjk,
  })
}

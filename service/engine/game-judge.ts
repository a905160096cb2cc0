import type { RefereeOver, RefereeWarning } from '@/core/protocol/engine'
import { words } from '@/core/protocol/words'
import { otherSide, sideAfter, type Side } from '@/rules/board'
import { RepetitionJudge } from '@/rules/judge/repetition-judge'
import { hasLegalMove, isSideInCheck } from '@/rules/legality'
import { countQuietPlies, naturalLimitPlies } from '@/rules/natural-limit'
import { positionAfter, type Position } from '@/rules/position'

export interface JudgedGame {
  start: Position
  moves: readonly string[]
  userSide: Side
}

export type GameEnd = Pick<RefereeOver, 'result' | 'reason'>

/** What the last move of a game means: its end, a warning for the user, or nothing. */
export function judgeLastMove({ start, moves, userSide }: JudgedGame): { end?: GameEnd; warning?: RefereeWarning } {
  const position = moves.reduce(positionAfter, start)
  const { board, side } = position
  const mover = otherSide(side)
  if (!hasLegalMove(position)) {
    return { end: { result: mover === 'red' ? 1 : 2, reason: isSideInCheck(board, side) ? words.mate : words.stalemate } }
  }
  const judge = new RepetitionJudge()
  judge.reset(start)
  const verdict = judge.judgeLegacy(moves, mover, userSide)
  if (verdict.kind === 'over') return { end: { result: verdict.result, reason: verdict.reason } }
  if (countQuietPlies(start, moves) >= naturalLimitPlies) return { end: { result: 3, reason: '60回合自然限招判和' } }
  if (verdict.kind === 'warn' && verdict.message) return { warning: { fouler: mover, reason: verdict.reason, message: verdict.message } }
  return {}
}

/** The move that would go on with a repetition which the judge holds against the side to move. */
export function forbiddenMove({ start, moves }: Omit<JudgedGame, 'userSide'>): string | undefined {
  const repeated = moves.at(-4)
  if (!repeated) return undefined
  const mover = sideAfter(start.side, moves.length)
  const judge = new RepetitionJudge()
  judge.reset(start)
  const verdict = judge.judgeLegacy([...moves, repeated], mover, mover)
  return verdict.kind !== 'none' && verdict.result !== 3 ? repeated : undefined
}

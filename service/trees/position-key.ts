import { JudgeBoard } from '@/rules/judge/judge-board'
import type { Position } from '@/rules/position'

/** Above all keys. */
export const keyLimit = 2 ** 53

/** A position as a number that databases keep, in place of its text. Of the 64 bits it has those that a number holds exactly. */
export function keyOfBoard({ hash: [high = 0, low = 0] }: JudgeBoard): number {
  return (high & 0x1f_ffff) * 2 ** 32 + (low >>> 0)
}

export function keyOfPosition(position: Position): number {
  return keyOfBoard(new JudgeBoard(position))
}

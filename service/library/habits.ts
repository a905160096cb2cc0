import { formatPosition, type Position } from '@/rules/position'
import { readBase, type BaseHabits } from './base-files'

let known: Map<string, BaseHabits> | undefined

function habitsIn(position: Position): BaseHabits | undefined {
  known ??= new Map(readBase('habits').map((habits) => [habits.position, habits]))
  return known.get(formatPosition(position))
}

/** Many have played the move, and nobody should follow them. */
export function isBlunder(position: Position, move: string): boolean {
  return habitsIn(position)?.blunders.includes(move) ?? false
}

/** An engine has looked at the move again and again and found it sound. */
export function isProven(position: Position, move: string): boolean {
  return habitsIn(position)?.proven.includes(move) ?? false
}

/*
 * Translates between chair numbers and sides of the board, so that 0 stands for red wherever
 * chairs are used.
 */
import type { Side } from '@/rules/board'

/** 0 red, 1 black. */
export type Chair = 0 | 1

export const chairs: readonly Chair[] = [0, 1]

export function otherChair(chair: Chair): Chair {
  return chair === 0 ? 1 : 0
}

export function chairOfSide(side: Side): Chair {
  return side === 'red' ? 0 : 1
}

export function sideOfChair(chair: Chair): Side {
  return chair === 0 ? 'red' : 'black'
}

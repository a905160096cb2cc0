/*
 * Checks each start position for games against the computer with the same reader that the service
 * uses.
 */
import { expect, it } from 'vitest'
import { legalMoves } from '@/rules/legality'
import { formatPosition } from '@/rules/position'
import { readPosition } from '../engine/position'
import { robotLayout } from './robot-layout'

it('offers only positions that an engine can play', () => {
  for (const { actions, list } of Object.values(robotLayout)) {
    expect(Object.keys(list)).toEqual(actions)
    for (const { fen } of Object.values(list)) {
      // Reading and writing back must give the same text, so a fen spelt otherwise than the
      // formatter does fails here.
      expect(formatPosition(readPosition(fen))).toBe(fen)
      expect(legalMoves(readPosition(fen)).length).toBeGreaterThan(0)
    }
  }
})

/*
 * Pins how a move of a puzzle is judged and which rules a level gets from its mate depth and its
 * chain of checks. The verdict depends on the number of plies, the mode and whether the side to
 * move stands in check.
 */
import { expect, it } from 'vitest'
import { parsePosition } from '../position'
import { judgePuzzleMove, puzzleModeText, resolvePuzzleMode, type PuzzleMode } from './puzzle'

const quiet = parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 b')
const check = parsePosition('R3k4/9/9/9/9/9/9/9/9/3K5 b')

it('fails a quiet move in a chain of checks, and a last move that doesn’t mate', () => {
  // The moves are filler, since only their number counts; the helper returns the reason of a
  // failure or else the moves left.
  const after = (mode: PuzzleMode, target: number, plies: number, position = check) => {
    const verdict = judgePuzzleMove({ mode, target }, { moves: Array<string>(plies).fill('a0a9'), after: position })
    return verdict.kind === 'fail' ? verdict.reason : verdict.left
  }
  expect(after('chainMate', 1, 1)).toBe('第1着未成杀')
  // Five plies are three moves of the user, so the limit is reported before the missing check.
  expect([after('chainMate', 3, 1, quiet), after('chainMate', 3, 1), after('chainMate', 3, 3), after('chainMate', 3, 5, quiet)])
    .toEqual(['第1着未将军', 2, 1, '第3着未成杀'])
  expect([after('mateN', 5, 1, quiet), after('mateN', 5, 9), after('free', 0, 99, quiet)]).toEqual([4, '第5着未成杀', null])
})

it('plays levels without a chain of checks by easier rules', () => {
  // Depth 12 stays a chain although it is above 8; without a chain, 10 becomes free play.
  const modes = [resolvePuzzleMode(12, true), resolvePuzzleMode(5, false), resolvePuzzleMode(10, false), resolvePuzzleMode(NaN, true)]
  expect(modes.map(({ mode, fallback }) => [mode, fallback])).toEqual([['chainMate', null], ['mateN', 'noChain'], ['free', 'deepMate'], ['free', 'deepMate']])
  expect(modes.map(puzzleModeText)).toEqual(['12步连将杀', '5步杀', '', ''])
})

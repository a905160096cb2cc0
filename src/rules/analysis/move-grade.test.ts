/*
 * Checks the grade limits, the cases that need no score, and the lookup of a step in a line.
 */
import { expect, it } from 'vitest'
import { startPosition } from '../position'
import { buildLinearTree } from '../tree/build-tree'
import { gradeMove, gradeStepAt } from './move-grade'

const input = { lastScore: 0, nodeScore: 0, mover: 'red', isCorrect: false, isKjk: false } as const

// Each limit belongs to the milder grade: 50 lost is "优", 51 is "良". "漏" needs a loss above 20000
// and a score above 29000 before the move, so the last two rows fail one condition each.
it.each([
  [0, 1, '优'], [0, -50, '优'], [0, -51, '良'], [0, -100, '良'], [0, -101, '中'], [0, -150, '中'], [0, -151, '差'],
  [0, -200, '差'], [0, -201, '错'], [29_500, 4000, '漏'], [29_500, 14_500, '错'], [20_000, -5000, '错'],
])('from %i to %i is %s for either side', (lastScore, nodeScore, grade) => {
  expect(gradeMove({ ...input, lastScore, nodeScore })?.grade).toBe(grade)
  // Scores are kept as red sees them, so negating both gives black the same loss.
  expect(gradeMove({ ...input, lastScore: -lastScore, nodeScore: -nodeScore, mover: 'black' })?.grade).toBe(grade)
})

it('asks for no score where the move is known to be good', () => {
  const unscored = { ...input, nodeScore: null }
  expect(gradeMove(unscored)).toBeNull()
  expect(gradeMove({ ...unscored, isCorrect: true })).toMatchObject({ grade: '', kind: 'good', isCorrect: true })
  expect(gradeMove({ ...unscored, isCorrect: true, isKjk: true })).toMatchObject({ grade: '官', isCorrect: true })
})

it('grades a step of the main line', () => {
  const line = buildLinearTree(['h2e2', 'h9g7'], startPosition, [10, 10, 400])
  line[0].tipsStep = ['7747']
  // Index 0 has no move before it and index 3 no node. Black's move from 10 to 400 loses 390.
  const grades = [0, 1, 2, 3].map((idx) => gradeStepAt(line, idx)?.grade)
  expect(grades).toEqual([undefined, '', '错', undefined])
})

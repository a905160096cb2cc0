/*
 * Checks the wording of scores, the step towards mate, the chart scale and move counting, mostly
 * at their limits.
 */
import { expect, it } from 'vitest'
import { logScaleScore, plyToMoveNumber, scoreAfterBest, scoreValueText, scoreVerdictText, unsquashScore } from './score-text'

// 29000 is still an ordinary score; 29001 is a mate in floor(1000 / 2) = 500 moves.
it.each([
  [0, '均势', '0'], [null, '均势', '0'], [Number.NaN, '均势', '0'],
  [100, '红略优', '100'], [101, '红优', '101'], [-600, '黑大优', '600'], [29_000, '红胜势', '29000'],
  [29_001, '红杀棋', '500步杀'], [29_999, '红杀棋', '1步杀'], [-29_998, '黑杀棋', '1步杀'], [-30_000, '黑胜', '绝杀'],
])('tells what %j means', (score, verdict, value) => {
  expect([scoreVerdictText(score), scoreValueText(score)]).toEqual([verdict, value])
})

it('has a mate come nearer by a move, and nothing else', () => {
  expect([29_993, -29_998, -30_000, 181].map(scoreAfterBest)).toEqual([29_994, -29_999, -30_000, 181])
})

it('squashes scores and back', () => {
  // Sizes up to 10 are flattened to 0; -100 gives -10000 × log5(10), rounded to -14307.
  expect([10, -10, 50, -100, undefined].map(logScaleScore)).toEqual([0, 0, 10_000, -14_307, 0])
  const scores = [0, 11, -35, 600, -900]
  expect(scores.map((score) => unsquashScore(logScaleScore(score)))).toEqual(scores)
  // The way back has no results between 0 and 10: even a squashed 1 returns as 10.
  expect([Number.NaN, 1, -1].map(unsquashScore)).toEqual([0, 10, -10])
})

it('counts moves', () => {
  expect([-3, 0, 1, 2, 3, 21, Number.NaN].map(plyToMoveNumber)).toEqual([0, 0, 1, 1, 2, 11, 0])
})

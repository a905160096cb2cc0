/*
 * Reviews one short game with made-up engine looks, and checks how many of them may be missing
 * before there is no review.
 */
import { expect, it } from 'vitest'
import { startFen } from '@/rules/position'
import type { Look } from '../engine/evaluations'
import { newGame } from './game'
import { reviewGame } from './game-review'
import { ratedRule } from './time-rule'

const moves = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'i0h0', 'b9c7', 'b0c2', 'c6c5', 'g3g4', 'h7i7']
/** The engine agrees with red, and sees black lose a little each time. */
const looks = [...moves, ''].map((move, ply): Look => ({ score: 150 * Math.floor(ply / 2), best: ply % 2 === 0 ? move : 'e9e8' }))

it('reports on a game that an engine has followed', () => {
  const game = { ...newGame(startFen, ratedRule, 0), moves, looks }
  const { report, similar } = reviewGame(game)!
  expect(report.red).toEqual({ kaiju_fen: 100, middle_fen: 100, can_fen: 100, j_s_z: 100 })
  expect(report.black.kaiju_fen).toBe(66)
  expect(similar).toEqual({ red: 1, black: 0 })
  // Ten moves make eleven positions, so up to 1.1 looks may be missing: one is tolerated.
  expect(reviewGame({ ...game, looks: [null, ...looks.slice(1)] })).not.toBeNull()
  // Without the last look too, two are missing, and 2 is more than 1.1.
  expect(reviewGame({ ...game, looks: [null, ...looks.slice(1, -1)] })).toBeNull()
})

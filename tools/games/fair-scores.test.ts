import { expect, it } from 'vitest'
import { fairScores } from './fair-scores'

it('takes the liking for the side to move off a game’s scores, and keeps what was really lost', () => {
  const moves = Array.from({ length: 12 }, (_, ply) => `move ${ply}`)
  /** Level, until red loses a horse with his fourth move; once a look was too short. */
  const truth = [0, 0, 0, 0, 0, 0, 0, -300, -300, -300, -300, -300, -300]
  const hasty = truth.map((score, ply) => score + (ply % 2 === 0 ? 40 : -40) + (ply === 3 ? 200 : 0))
  const best = moves.map((move, ply) => (ply === 6 ? 'another' : move))
  const found = fairScores([{ moves, scores: hasty, best }])(hasty)
  expect(found).toEqual(truth.map((score, ply) => score + (ply === 3 ? 100 : 0)))
})

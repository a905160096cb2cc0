/*
 * Pins the capture clock and the cutting of a game at its first unplayable move.
 */
import { expect, it } from 'vitest'
import { fenWithClocks, legalPrefix, pliesSinceCapture } from './game-line'
import { startFen, startPosition } from './position'

it('counts the plies since the last capture', () => {
  // The third and fifth moves capture; "???" counts as a quiet ply.
  const moves = ['h2e2', 'h9g7', 'e2e6', '???', 'g7e6']
  expect([2, 3, 4, 5].map((count) => pliesSinceCapture(startPosition, moves.slice(0, count)))).toEqual([2, 0, 1, 0])
  // Three plies follow the capture, and 5 / 2 rounds up to 3.
  expect(fenWithClocks(startPosition, [false, true, false, false, false])).toBe(`${startFen} - - 3 3`)
  expect(fenWithClocks(startPosition, [])).toBe(`${startFen} - - 0 0`)
})

it('keeps the moves of a game up to the first that is none', () => {
  // The second game stops at b2b3 because red would move twice running.
  const games = [[7747, 'h9g7', 'a0a5'], ['h2e2', 'b2b3', 'h9g7'], ['', 'h2e2']]
  expect(games.map((moves) => legalPrefix(startPosition, moves))).toEqual([['h2e2', 'h9g7'], ['h2e2'], []])
})

/*
 * Checks that a watched game is rebuilt from its move text and then grows by pushed moves.
 */
import { expect, it } from 'vitest'
import type { MovePush } from '@/core/protocol/room'
import { formatIccsMove } from '@/rules/move-text'
import { formatPosition } from '@/rules/position'
import { readWatchedGame, withPlayedMove } from './watched-game'

function played(movesIndex: number, [x1, y1, x2, y2]: number[]): MovePush {
  const none = { gametime: 0, steptime: 0, steptimeTotal: 0, at: 0 }
  return {
    movesIndex, move_chess_data: { from_pos: { x: x1!, y: y1! }, to_pos: { x: x2!, y: y2! } },
    move_chess_user: 0, current_user: 1, player_time: none, prev_board: '', action: 0,
  }
}

it('follows the game move by move, and notices when it has missed some', () => {
  // The text is cut in fours: 7747 is h2e2, 1022 is b9c7, and the ninth digit is no whole move and
  // is dropped.
  const game = readWatchedGame({ initMap: '', moves: '774710220' })
  expect(game.moves.map(({ from, to }) => formatIccsMove(from, to))).toEqual(['h2e2', 'b9c7'])
  expect(game.positions.map(formatPosition)[2]).toBe('r1bakabnr/9/1cn4c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w')

  expect(withPlayedMove(game, played(2, [1, 0, 2, 2]))).toBe(game)
  expect(withPlayedMove(game, played(3, [7, 9, 6, 7]))?.moves).toHaveLength(3)
  // Each is refused for its own reason: another move under the known index 2, index 4 with move 3
  // missing, and a cannon that would jump two pawns to reach the king.
  for (const other of [played(2, [1, 0, 0, 2]), played(4, [7, 9, 6, 7]), played(3, [4, 7, 4, 0])]) expect(withPlayedMove(game, other)).toBeNull()
})

/*
 * Feeds raw server values to the verdict parser: numeric text becomes a number, absent fields get
 * defaults, and a result outside 1 to 3 gives null.
 */
import { expect, it } from 'vitest'
import { parseRefereeVerdict } from './referee-verdict'

it('reads the verdicts that end a game', () => {
  expect(parseRefereeVerdict({ result: '2', flags: ['x', 'y'] })).toEqual({ result: 2, reason: '', chessid: 0, flags: 'x,y' })
  expect(parseRefereeVerdict({ result: 3, reason: '和棋', chessid: '81', flags: 'z' })).toEqual({
    result: 3, reason: '和棋', chessid: '81', flags: 'z',
  })
  for (const value of [{ result: 4 }, { reason: 'x' }, 2, null]) expect(parseRefereeVerdict(value)).toBeNull()
})

/*
 * Checks how raw record fields become a source name, known players and the side to view from.
 */
import { expect, it } from 'vitest'
import { toRecordSummary, viewSideForUser } from './record-summary'

// Numbers arrive as 2 or as "2" and must read alike. A name of one blank counts as no name.
it.each([
  [{ source: 2, onlinesource: 9 }, '棋力评测', true],
  [{ source: '2', onlinesource: '3' }, '好友对战', true],
  [{ source: 2, onlinesource: 6, redname: '甲' }, '人机对战', true],
  [{ source: 1, onlinesource: 0, redname: ' ' }, '棋友创建', false],
  [{ source: 1, blackname: '乙' }, '官方账号', true],
])('tells where a record comes from and whether it has players %o', (data, sourceName, hasPlayers) => {
  const summary = toRecordSummary(data)
  expect([summary.sourceName, summary.players !== null]).toEqual([sourceName, hasPlayers])
})

it('sees a game from the side that the user had, red where he had both', () => {
  const game = { reduid: 7, blackuid: '8' }
  expect([viewSideForUser(game, '7'), viewSideForUser(game, '8'), viewSideForUser({ reduid: 8, blackuid: 8 }, '8')]).toEqual(['red', 'black', 'red'])
  // An empty uid must not match an empty reduid, or nobody would be taken for red.
  expect([viewSideForUser(game, '9'), viewSideForUser({ reduid: '' }, '')]).toEqual([null, null])
})

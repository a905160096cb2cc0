/*
 * Checks the plain functions behind a player's card: the actions it offers, and how ratings, days
 * and ids are turned into text.
 */
import { expect, it } from 'vitest'
import { buildUserInfoView, formatGradeDay, playerInfoActions, shortUidText } from './player-info'

it('offers what can be done with a player where both are now', () => {
  // Joins the offers into one string; unless a case says otherwise, player 2 is online and user 1
  // has no seat.
  const offered = (card: object, myUid: unknown = 1) => {
    const { isSelf, canFollow, canChat, canFight, joinLabel } = playerInfoActions({ uid: 2, isLogin: 1, myRole: 0, ...card }, myUid)
    return [isSelf && 'self', canFollow && 'follow', canChat && 'chat', canFight && 'fight', joinLabel].filter(Boolean).join(' ')
  }
  const seated = { role: 1, roomID: 7 }
  expect([
    offered({}, '2'),
    offered({}),
    offered({ isFollow: 2, isLogin: 0 }),
    offered({ ...seated, roomPlayersLength: 1 }),
    offered({ ...seated, roomPlayersLength: 2 }),
    offered({ ...seated, myRoomID: 7, myRole: 3 }),
    offered({ role: 3, myRole: 2 }),
  ]).toEqual(['self', 'follow fight', 'chat', 'follow 加入房间', 'follow 旁观', 'follow', 'follow'])
})

it('shows ratings from the oldest to the newest, and ids and days in short', () => {
  // The running year keeps the short form "2.5" right whenever the test runs.
  const year = new Date().getFullYear()
  // The two lists run in opposite directions: strength has its newest day first, integral its
  // newest last, hence 1016 and 20.
  const { grades, currentDate, currentScore, currentScore2 } = buildUserInfoView({
    strengthStatic: [{ day: `${year}0205`, num: 1016 }, { day: '20191231', num: 1000 }],
    integralStatic: [{ day: '20200101', num: 5 }, { day: '20200102', num: 20 }],
  })
  expect([grades, currentDate, currentScore, currentScore2]).toEqual([{ dataX: ['2019.12.31', '2.5'], dataY: [1000, 1016] }, '2月5日', 1016, 20])
  expect(buildUserInfoView({})).toMatchObject({ currentDate: '', currentScore: 1500, strengthname: '暂无级别', hasAi: false })
  // 12345678 has no zeros behind its "1" and loses just that digit; 9999999 is below the limit and
  // stays whole.
  expect([10000123, 12345678, 9999999, undefined].map(shortUidText)).toEqual(['123', '2345678', '9999999', ''])
  expect(formatGradeDay('2020')).toBe('2020')
})

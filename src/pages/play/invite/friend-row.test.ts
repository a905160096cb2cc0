/*
 * Checks how a member row turns into a friend's status text and the link to his room. One table
 * runs through rooms, roles and a friend who is offline, and a last check covers the name shown
 * for a friend without a nickname.
 */
import { expect, it } from 'vitest'
import { normalizeInviteFriend } from './friend-row'

it('tells what a friend is doing, and the way to his room', () => {
  // The fields of `row` come last and win, so a case states just what differs from an online
  // friend in room 123456.
  const tellOf = (row: object) => {
    const { statusText, visit } = normalizeInviteFriend({ uid: 7, isLogin: 1, roomID: 123456, ...row })
    // Only the query after the "?" is compared, not the page's path. Without a visit both of its
    // parts are undefined and fall out, leaving the status alone.
    return [statusText, visit?.label, visit?.url.split('?')[1]].filter(Boolean).join(' ')
  }
  expect([
    tellOf({ roomType: 'hydz', roomPlayersLength: 1, role: 1 }),
    tellOf({ roomType: 'hydz', roomPlayersLength: 2, role: 2 }),
    tellOf({ roomType: 'hydz', roomPlayersLength: 2, role: 3 }),
    tellOf({ roomType: 'QS', roomPlayersLength: 1, role: 1 }),
    tellOf({ roomType: 'QS', roomPlayersLength: 2, role: 1 }),
    tellOf({ roomType: 'qlcp', roomPlayersLength: 2, role: 1 }),
    tellOf({ roomType: 'AI', roomPlayersLength: 2, role: 1 }),
    tellOf({ role: 0 }),
    tellOf({ isLogin: 0, role: 1, roomType: 'qlcp', strength: 1500, totalnum: 20, winrate: 0.456 }),
  ]).toEqual([
    '好友房等待加入... 加入 mode=hydz&roomID=123456',
    '好友对弈中... 旁观 mode=hydz&roomID=123456&role=3',
    '旁观中...',
    '棋社私人房等待加入...',
    '棋社私人房对弈中... 旁观 mode=hydz&roomID=123456&role=3',
    '棋力测评中... 旁观 mode=qlcp&roomID=123456&role=3',
    'AI博弈中...',
    '闲逛中...',
    '等级分1500｜对局20｜胜率46%',
  ])
  expect(normalizeInviteFriend({ uid: 7 }).nickname).toBe('棋友7')
})

/*
 * Checks how a profile's avatar and counts are normalized and which line describes a user's
 * presence, with tables of inputs and expected texts.
 */
import { expect, it } from 'vitest'
import { describePresence, normalizeProfile } from './member-rows'

// A relative path gains a leading slash and a public http address becomes https, but the loopback
// address keeps http. A bare number is no picture and gives "".
it.each([
  ['images/a.png', '/images/a.png'],
  ['http://pics.example/a.png', 'https://pics.example/a.png'],
  ['http://127.0.0.1:8787/media/a.png', 'http://127.0.0.1:8787/media/a.png'],
  ['123', ''],
])('completes the avatar %s', (avatar, expected) => {
  // engine isn't named in normalizeProfile, so it proves that unknown fields pass through; uid is
  // left out to show its default.
  expect(normalizeProfile({ avatar, fans: '3', engine: 1 })).toMatchObject({ avatar: expected, fans: 3, uid: '', engine: 1 })
})

// The second row has two players but role 3, so watching wins over playing. The last has no role
// and falls through to the strength line, where 0.537 is rounded to 54%.
it.each([
  [{ isLogin: 1, role: 0, roomType: 'hydz', roomPlayersLength: 1 }, '闲逛中...'],
  [{ role: 3, roomType: 'hydz', roomPlayersLength: 2 }, '旁观中...'],
  [{ role: 2, roomType: 'QS', roomPlayersLength: 2 }, '棋社私人房对弈中...'],
  [{ roomType: 'hydz', roomPlayersLength: 2, strength: 1500, winrate: 0.537 }, '等级分1500｜对局-｜胜率54%'],
])('says what %j is doing', (row, text) => {
  expect(describePresence(row)).toBe(text)
})

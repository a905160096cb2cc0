/*
 * Feeds loosely typed server rows to the readers and checks the defaults, the fallback field names
 * and the texts shown to users, then the removal of cached reviews by record id.
 */
import { expect, it } from 'vitest'
import { dropAnalyseCache, flattenIds } from './analyse-cache'
import { readItem, writeItem } from '@/kit/storage'
import * as rows from './social-rows'

it('reads chat messages of both kinds', () => {
  // The sender is uid1 where both ids come, and "%20" stays as it is, because only group texts are
  // decoded.
  expect(rows.normalizeChatMessage({ uid1: 7, uid: 8, id: 55, type: '10', content: '%20', time: 3 })).toMatchObject({
    uid: '7', messageid: '55', type: 10, content: '%20', addtime: 3,
  })
  const group = (row: object) => rows.normalizeGroupChatMessage(row).content
  // "100%" is no valid encoding and comes back unchanged; type 2 is a picture, whose content is
  // not decoded.
  expect([group({ content: 'a%20b' }), group({ content: '100%' }), group({ content: 'a%20b', type: 2 })]).toEqual(['a b', '100%', 'a%20b'])
})

// Version "1" is accepted as text, an empty title falls back to the label, and an inherited
// property name is no kind, so its text stays.
it.each([
  ['{"v":"1","kind":"room","title":"","id":"5"}', '[分享] 对局'],
  ['{"v":1,"kind":"chess","title":"妙手"}', '[分享] 妙手'],
  ['{"v":1,"kind":"constructor"}', '{"v":1,"kind":"constructor"}'],
  ['你好', '你好'],
])('previews %s', (content, preview) => {
  expect(rows.normalizeChatSession({ content })).toMatchObject({ content: preview, type: 'user' })
})

// A bare path gets the media address in front, a public host moves to https, a loopback host keeps
// http, and bare digits mean no avatar.
it.each([
  ['images/a.png', '/images/a.png'],
  ['http://pics.example/a.png', 'https://pics.example/a.png'],
  ['http://127.0.0.1:8787/media/a.png', 'http://127.0.0.1:8787/media/a.png'],
  ['123', ''],
])('completes the avatar %s', (avatar, expected) => {
  expect(rows.normalizeProfile({ avatar, fans: '3', more: 1 })).toMatchObject({ avatar: expected, fans: 3, uid: '', more: 1 })
})

it('never fails on a row', () => {
  expect(rows.normalizeEventRow(null)).toEqual({ id: '', name: '未知', year: 0 })
  expect(rows.normalizeSystemNotice({ title: 't', content: '' })).toMatchObject({ title: '', content: 't', link: null })
  expect(rows.normalizeEventNode({ num: 8 }).nums).toBe(8)
  expect(rows.normalizeCollectRow({ chessid: 12 })).toEqual({ id: '12', raw: { chessid: 12 } })
  expect(rows.normalizeInteractionRow(undefined).type).toBe(1)
})

// In the last row role and isLogin are missing and count as 0, so no activity matches; 0.537 is
// rounded to 54%, and the missing game count shows as a dash.
it.each([
  [{ isLogin: 1, role: 0, roomType: 'hydz', roomPlayersLength: 1 }, '闲逛中...'],
  [{ role: 3, roomType: 'hydz', roomPlayersLength: 2 }, '旁观中...'],
  [{ role: 2, roomType: 'QS', roomPlayersLength: 2 }, '棋社私人房对弈中...'],
  [{ roomType: 'hydz', roomPlayersLength: 2, strength: 1500, winrate: 0.537 }, '等级分1500｜对局-｜胜率54%'],
])('says what %j is doing', (row, text) => {
  expect(rows.describePresence(row)).toBe(text)
})

it('drops the reviews of changed records only', () => {
  for (const id of [5, 7, 12]) writeItem(`__analyse_cache_v2__${id}`, 'x')
  // Nested lists are flattened, blanks, null and NaN fall out, and texts are trimmed while numbers
  // stay numbers.
  expect(flattenIds([[5, ' '], '7 ', null, Number.NaN])).toEqual([5, '7'])
  dropAnalyseCache([[5, ' '], '7 ', null])
  expect([5, 7, 12].map((id) => readItem(`__analyse_cache_v2__${id}`))).toEqual([undefined, undefined, 'x'])
})

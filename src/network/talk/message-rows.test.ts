/*
 * Pins down how raw chat rows turn into shown ones: which of two names for a field wins, where
 * escapes are decoded, and what a shared card leaves in the chat list.
 */
import { expect, it } from 'vitest'
import { normalizeChatMessage, normalizeChatSession, normalizeGroupChatMessage, normalizeSystemNotice } from './message-rows'

it('reads chat messages of both kinds', () => {
  expect(normalizeChatMessage({ uid1: 7, uid: 8, id: 55, type: '10', content: '%20', time: 3 })).toMatchObject({
    uid: '7', messageid: '55', type: 10, content: '%20', addtime: 3,
  })
  const group = (row: { content: string; type?: number }) => normalizeGroupChatMessage(row).content
  // A lone percent sign is no valid escape, so '100%' must come back unchanged instead of
  // throwing; type 2 keeps its escapes.
  expect([group({ content: 'a%20b' }), group({ content: '100%' }), group({ content: 'a%20b', type: 2 })]).toEqual(['a b', '100%', 'a%20b'])
})

it.each([
  ['{"v":"1","kind":"room","title":"","id":"5"}', '[分享] 对局'],
  ['{"v":1,"kind":"chess","title":"妙手"}', '[分享] 妙手'],
  ['{"v":1,"kind":"constructor"}', '{"v":1,"kind":"constructor"}'],
  ['你好', '你好'],
])('previews %s', (content, preview) => {
  expect(normalizeChatSession({ content })).toMatchObject({ content: preview, type: 'user' })
})

it('shows the title of a notice without a text as its text', () => {
  expect(normalizeSystemNotice({ title: 't', content: '' })).toMatchObject({ title: '', content: 't', link: null })
})

/*
 * Checks how a server row is merged into a user card and the texts made from that card, then how
 * the amounts of the user's own page are read from a reply.
 */
import { expect, it, vi } from 'vitest'
import { dataOf } from '@/network/api/api-reply'
import { readMineSummary } from './mine-summary'
import { displayName, emptyUserCard, engineLine, withMember } from './user-card'

// `user-card` imports the services from here; an empty module keeps the real ones from being
// loaded.
vi.mock('@/wiring', () => ({}))

it('keeps what the server leaves out', () => {
  const card = { ...emptyUserCard, uid: '123456789', nickname: '甲', strength: '900' }
  // The empty nickname is skipped, but 0 becomes the text '0' and counts as known. The row's uid 5
  // is ignored, since `withMember` doesn't copy that field.
  const fresh = withMember(card, { uid: 5, nickname: '', strength: 0, avatar: '//a.example/1.png', engine: 5, engineName: '业一' })
  expect(fresh).toEqual({ ...card, strength: '0', avatar: 'https://a.example/1.png', engine: '5', engineName: '业一' })
  expect(engineLine(fresh)).toBe('5(业一)')
  expect(engineLine({ ...fresh, engine: '-1' })).toBe('')
  // Without a nickname the last six digits of the uid stand in: '123456789' gives '游客456789'.
  expect([card, { ...card, nickname: '' }, emptyUserCard].map(displayName)).toEqual(['甲', '游客456789', '未登录'])
})

it('reads the amounts that the server shows', () => {
  const data = {
    centerList: [{ content: [{ num: 0, numShow: 1 }, { num: 8, numShow: 0 }] }],
    topTab: [{}, {}, { num: 30 }],
    memberinfo: { credit3: 12 },
    qvx_vip: '1',
  }
  const summary = { balance: '¥0', reward: '-', copper: '12', score: '30', courseVip: 0, courseVipOnSale: false, aiVip: 1, memberinfo: { credit3: 12 } }
  expect(readMineSummary(data)).toEqual(summary)
  const uneven = { ...data, centerList: [{ content: [{ num: 50, numShow: 1 }, { num: 35.7, numShow: 1 }] }] }
  expect(readMineSummary(uneven)).toMatchObject({ balance: '¥50.00', reward: '¥35.70' })
  const written = { ...data, centerList: [{ content: [{ num: '1,234.50', numShow: 1 }, { num: 3, numShow: 1 }] }] }
  expect(readMineSummary(written)).toMatchObject({ balance: '¥1,234.50', reward: '¥3.00' })
  // With an errno of 4 the same data counts for nothing: the amounts fall back to '-'.
  const refused = dataOf({ errno: 4, message: '', data })
  expect(readMineSummary(refused)).toMatchObject({ balance: '-', copper: '-', score: '-', aiVip: 0, memberinfo: null })
})

/*
 * Checks how a page's query becomes a level, and how a row on that level becomes the address of
 * the next page. `games` and `list` build the expected addresses, which are compared as whole
 * strings, so the order of the fields counts.
 */
import { expect, it } from 'vitest'
import { eventLevel, eventNodeCount, eventNodeTarget, eventSearchUrl } from './event-level'

const node = { id: '7', name: '甲组', haschild: 0, group: 0, round: 0, chesssum: 0, nums: 0 }
const games = (query: string) => `/pages/manual/search?title=${encodeURIComponent('赛事棋谱')}&${query}`
const name = encodeURIComponent('甲组')
const list = (query: string, title = name) => `/pages/world/event-list?${query}&mode=hot&title=${title}`

// Each case overrides only what decides it; the other counts of `node` are 0. With `g` 2 and `r` 5
// the groups come first, giving `getGroup`, and `r=5` is passed on for the rounds below.
it.each([
  ['a folder', {}, { haschild: 4 }, 'getList', list('pid=7&cid=7')],
  ['an event with groups', {}, { group: 2, round: 5 }, 'getList', list('pid=7&cid=7&g=2&r=5')],
  ['an event with nothing but games', { pid: '12', cid: '0' }, {}, 'getList', games('eventid=7')],
  ['a group', { cid: '12', g: '2', r: '5', title: 'A' }, {}, 'getGroup', list(`pid=12&cid=12&r=5&gn=${name}`, 'A')],
  ['a round', { pid: 'x', cid: '12', r: '5' }, {}, 'getRound', games(`eventid=12&round=${name}`)],
  ['a round of a group', { cid: '12', gn: name }, {}, 'getRound', games(`eventid=12&group=${name}&round=${name}`)],
])('leads from %s on', (_, query, counts, op, target) => {
  const level = eventLevel(query)
  expect(level.op).toBe(op)
  expect(eventNodeTarget(level, { ...node, ...counts })).toBe(target)
})

it('counts what a row holds, and searches within what is listed', () => {
  expect([eventNodeCount({ ...node, round: 4, nums: 9 }), eventNodeCount(node)]).toEqual(['4轮', ''])
  expect(eventSearchUrl(eventLevel({}))).toBe('/pages/manual/search')
  // `gn` goes in encoded and comes out encoded once, because the level holds it decoded.
  expect(eventSearchUrl(eventLevel({ cid: '12', gn: name }))).toBe(`/pages/manual/search?eventid=12&group=${name}`)
})

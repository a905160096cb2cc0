/*
 * Follows share cards through the protocol: built from loose parts or a page's payload, written as
 * chat text, read back, and resolved to an address. The functions are called directly and keep
 * nothing between calls, so no test depends on another. Lengths and addresses are spelled out, so
 * a changed limit, label or route shows up here.
 */
import { expect, it } from 'vitest'
import {
  normalizeShareCard, parseShareCard, resolveShareCardPath, roomShareCard, serializeShareCard, shareCardLabel, shareCardPreviewText, shareCardTarget,
  type SharePayload,
} from './share-card'

/**
 * Starts from valid fields that `facts` can override. It passes an object, so the length checks
 * for text are skipped and only the fields are judged.
 */
const card = (facts: object) => parseShareCard({ v: 1, kind: 'chess', id: '7', ...facts })

it('makes cards that come back as they were sent', () => {
  // The blank title trims to nothing and becomes the app's name. `1st` goes because a key can't
  // begin with a digit, `level` because it is empty.
  const made = normalizeShareCard({ kind: 'endgame', title: ' ', extra: { series: 3, '1st': 'x', level: '' } })
  expect(made).toEqual({ v: 1, kind: 'endgame', id: '', title: 'Zanqo象棋', desc: '', image: '', link: '', extra: { series: '3' } })
  const shared = normalizeShareCard({ kind: 'user', id: 1001, title: '将"军"', desc: '九\n宫' })
  expect(parseShareCard(serializeShareCard(shared))).toEqual(shared)
})

it('gives up the description, then the link, then the picture, to stay short', () => {
  // Trimming removes the 200 newlines before the cut, so 200 d's remain. The card takes 1889
  // characters as JSON; with 200 quotes as description, two characters each once escaped, it would
  // take 2089 and exceed 2000.
  const long = normalizeShareCard({ kind: 'chess', id: 1, title: '题'.repeat(80), desc: '\n'.repeat(200) + 'd'.repeat(200), link: 'l'.repeat(1024), image: 'i'.repeat(512) })
  const text = serializeShareCard({ ...long, desc: '"'.repeat(200) })
  expect(text.length).toBeLessThanOrEqual(2000)
  expect(parseShareCard(text)).toMatchObject({ desc: '', link: long.link, title: long.title })
  expect(parseShareCard(serializeShareCard({ ...long, link: '"'.repeat(1024) }))).toMatchObject({ link: '', image: long.image })
  // Without description and link the escaped picture (1024) and title (1600) are still too long
  // together, so the last resort drops the picture and cuts the title to 20.
  const short = parseShareCard(serializeShareCard({ ...long, link: '', image: '"'.repeat(512), title: '"'.repeat(800) }))
  expect(short).toMatchObject({ image: '', title: '"'.repeat(20) })
})

it('reads what strangers send, and nothing that only looks like a card', () => {
  expect(card({ v: '1', title: 'x'.repeat(100), extra: { series: 3, level: 12, flag: true } })).toMatchObject({
    title: 'x'.repeat(80), extra: { series: '3', level: '12' },
  })
  expect([card({ v: 2 }), card({ kind: 'video' }), card({ kind: 'constructor' }), parseShareCard('{"kind"}')]).toEqual([null, null, null, null])
  // The spaces would trim to an empty id, which is allowed; it is the text's 2070 characters, over
  // the 2064 accepted, that refuse it.
  expect(parseShareCard(`{"v":1,"kind":"chess","id":"${' '.repeat(2040)}"}`)).toBeNull()
  expect(shareCardPreviewText('{"v":"1","kind":"room","title":"","id":"5"}')).toBe('[分享] 对局')
  expect(shareCardPreviewText('{"v":1,"kind":"constructor"}')).toBe('{"v":1,"kind":"constructor"}')
})

it('opens the page of each kind, and none for an id that could change the address', () => {
  const path = (facts: object) => resolveShareCardPath(card(facts)!)
  expect(path({})).toBe('/pages/manual/detail?chessid=7')
  expect(path({ kind: 'event', title: '杯赛&x' })).toBe('/pages/world/event-detail?eventId=7&name=%E6%9D%AF%E8%B5%9B%26x')
  // The tile takes two UTF-16 units, so the cut at 80 splits it. The half left over has to go,
  // since `encodeURIComponent` throws on a lone surrogate.
  expect(path({ kind: 'event', title: `${'x'.repeat(79)}🀄` })).toBe(`/pages/world/event-detail?eventId=7&name=${'x'.repeat(79)}`)
  expect(path({ kind: 'endgame', extra: { series: 3, level: 12 } })).toBe('/pages/practice/endgame-play?series=3&level=12')
  expect(path({ kind: 'app', id: '' })).toBe('/pages/tabs/play')
  expect(resolveShareCardPath({ title: '', ...roomShareCard(' 12 ', 'hydz')! })).toBe('/pages/play/room?mode=hydz&roomID=12')
  expect(resolveShareCardPath({ title: '', ...roomShareCard(12, 'qlcp')! })).toBe('/pages/play/room?mode=qlcp&roomID=12&role=3')
  const none = [{ id: '7&x=1' }, { id: '' }, { kind: 'endgame', extra: { series: 3 } }, { kind: 'room', extra: { mode: 'Hydz' } }]
  expect(none.map(path)).toEqual([null, null, null, null])
  expect(roomShareCard('', 'hydz')).toBeNull()
})

it('takes a position along with the card of the app', () => {
  // At 65 characters this is one too long for a field of 64, so it travels as two halves of 31 and
  // the mover.
  const position = 'r1bakab1r/9/1cn3nc1/p1p1p1p1p/9/2P6/P3P1P1P/1C2C1N2/9/RNBAKAB1R b'
  const shared = parseShareCard(serializeShareCard(normalizeShareCard(shareCardTarget({ type: 'analyse', fen: position }))))!
  expect([resolveShareCardPath(shared), shareCardPreviewText(JSON.stringify({ ...shared, title: '' }))]).toEqual([
    `/pages/analyse/index?fen=${encodeURIComponent(position)}`, '[分享] 局面',
  ])
  expect(resolveShareCardPath({ ...shared, extra: { ...shared.extra, mover: 'w&x=1' } })).toBe('/pages/tabs/play')
})

it('opens the openings that were shared, but nobody else’s tutor', () => {
  const position = 'r1bakab1r/9/1cn3nc1/p1p1p1p1p/9/2P6/P3P1P1P/1C2C1N2/9/RNBAKAB1R b'
  const path = (payload: SharePayload) => resolveShareCardPath({ title: '甲&乙', ...shareCardTarget(payload) })
  const name = `name=${encodeURIComponent('甲&乙')}`
  expect(path({ type: 'tree', cateType: 'player', infoUid: 7, role: 'b', fen: position })).toBe(
    `/pages/practice/tree?cateType=player&role=b&infoUid=7&${name}&fen=${encodeURIComponent(position)}`,
  )
  expect(path({ type: 'education', cateType: 'players', infoUid: 0 })).toBe(`/pages/practice/guide?cateType=players&${name}`)
  // The id is left out for `user_s`, so the address doesn't lead to the sharer's own mistakes.
  expect(path({ type: 'education', cateType: 'user_s', infoUid: 1001 })).toBe(`/pages/practice/guide?cateType=user_s&${name}`)
  expect(shareCardLabel(shareCardTarget({ type: 'tree' }))).toBe('开局')
})

it('finds what a page shares', () => {
  const payloads = [{ type: 'hydz', chessid: 5 }, { type: 'qlcp' }, { type: 'self_page', infoUid: 1001 }, { type: 'toString' }]
  expect(payloads.map(shareCardTarget)).toEqual([
    { kind: 'chess', id: '5' }, { kind: 'app', id: '' }, { kind: 'user', id: '1001' }, { kind: 'app', id: '' },
  ])
})

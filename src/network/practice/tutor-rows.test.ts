/*
 * Checks that the normalizers of tutor-rows turn incomplete or oddly shaped service data into
 * complete rows.
 */
import { expect, it } from 'vitest'
import { normalizeGuideStatistics, normalizeKjCategories, normalizeMistakeFens } from './tutor-rows'

it('lists openings with the most played first, and measures them all by that one', () => {
  const list = [{ id: 1, name: '', nums: { w: 2 } }, { id: 2, name: '中炮', pid: 7, nums: { w: 5, l: 1 } }, { id: ' ', nums: { w: 9 } }, null]
  // The blank id and null drop out, so 9 wins don't count; 5 + 1 = 6 is the highest total, and
  // both rows carry it.
  expect(normalizeKjCategories(list)).toMatchObject([
    { id: '2', name: '中炮', pid: '7', nums: { w: 5, h: 0, l: 1 }, total: 6 },
    { id: '1', name: '未命名分类', pid: '0', total: 6 },
  ])
  // An object with numbered keys is no list.
  expect(normalizeKjCategories({ 0: list })).toEqual([])
})

it('reads statistics of any completeness, with the endings in either form', () => {
  const empty = normalizeGuideStatistics(null)
  expect(empty).toMatchObject({ r: { f: -1, w_r: 0, n: { w: 0, h: 0, l: 0 } }, c: { f: -1, l: [] }, j_s: { z: -1 }, eng: { z: -1 } })
  const endings = [[{ name: ' 车类 ', z: '3', type: 'a' }, { name: '', z: 1, type: 'b' }], { a: { name: '车类', z: 3 }, b: { name: '' }, c: 5 }]
  // Both forms give one category: nameless rows and the 5 go, and the key `a` serves as the type.
  for (const l of endings) expect(normalizeGuideStatistics({ c: { l }, eng: { z: 0 } })).toMatchObject({ c: { l: [{ name: '车类', z: 3, type: 'a' }] }, eng: { z: 0 } })
})

it('takes mistakes as red ones unless the service says black', () => {
  // Only a small "b" is black.
  const rows = normalizeMistakeFens([{ fen: ' f w', role: 'B', redName: '甲 ', addtime: 0 }, { fen: '', role: 'b' }, { fen: 'g', role: 'b', addtime: 86_400 * 3 }])
  expect(rows).toMatchObject([{ fen: 'f w', role: 'r', step: '', redname: '甲', addtime: '' }, { fen: 'g', role: 'b', addtime: expect.stringMatching(/^1970-01-0/) }])
})

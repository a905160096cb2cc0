import { expect, it } from 'vitest'
import { normalizeWdl, wdlShares, wdlTotal } from './wdl'

it('draws every ending that occurred, within the bar', () => {
  const counts = normalizeWdl({ w: '3', h: null, l: 'x' })
  expect([counts, wdlTotal(counts), normalizeWdl(undefined)]).toEqual([{ w: 3, h: 0, l: 0 }, 3, { w: 0, h: 0, l: 0 }])
  expect(wdlShares({ w: 1, h: 0, l: 250 }, 1000)).toEqual({ w: 0.01, h: 0, l: 0.25 })
  expect(wdlShares({ w: 998, h: 1, l: 1 }, 1000)).toEqual({ w: 0.998, h: 0.01, l: 0 })
  expect(wdlShares({ w: 5, h: 5, l: 5 }, 0)).toEqual({ w: 0, h: 0, l: 0 })
})

/*
 * Pins the catalog data against the rules code. Every stored position is parsed and compared with
 * the material code, side and distance that its row promises, so a wrong row or line of positions
 * fails here. The other tests pin the wrap-around of indexes and the names made from material
 * codes.
 */
import { expect, it } from 'vitest'
import { hasLegalMove, isSideInCheck } from '../legality'
import {
  catalogGroupsWithItems, catalogPositionIndex, endingCatalog, findCatalogEntry, findCatalogEntryOf, nextCatalogEntry, pliesToMoves,
} from './catalog'
import { parsePosition } from '../position'
import { materialCodeOf, materialVsText } from './material-code'

it('lists positions of each ending, red to move, the nearest mate first', () => {
  expect(catalogGroupsWithItems().map(({ items }) => items.length)).toEqual([5, 6, 5, 12, 8])
  for (const { code, fens, stats: { win, draw, loss } } of endingCatalog) {
    expect(win + draw + loss).toBeCloseTo(100)
    for (const { fen } of fens) {
      const position = parsePosition(fen)
      expect(materialCodeOf(position.board), fen).toBe(code)
      // Red must have a move to begin with, and black must not stand in check already, as red is
      // to move.
      expect([position.side, hasLegalMove(position), isSideInCheck(position.board, 'black')], fen).toEqual(['red', true, false])
    }
    // Each map makes a new array, so sorting the second leaves the first in stored order.
    expect(fens.map(({ dtm }) => dtm)).toEqual(fens.map(({ dtm }) => dtm).sort((a, b) => a - b))
  }
})

it('goes round the positions of an ending and round the endings', () => {
  const entry = findCatalogEntry('p-vs-k')
  // With five positions, 7 wraps to 2, -1 to 4, 2.9 is cut to 2, and "x" counts as 0.
  expect([0, 7, -1, 2.9, 'x'].map((wins) => catalogPositionIndex(entry, wins))).toEqual([0, 2, 4, 2, 0])
  expect(catalogPositionIndex(null, 3)).toBe(0)
  expect(nextCatalogEntry('rn-vs-r').id).toBe('p-vs-k')
  expect([1, 5, 20, 0, -3].map(pliesToMoves)).toEqual([1, 3, 10, 0, 0])
})

it('names what stands on a board', () => {
  expect(findCatalogEntryOf(parsePosition('3k5/9/3n5/9/9/4R4/9/9/9/4K4').board)?.id).toBe('r-vs-n')
  expect(['KACKA', 'KRPKAABB', 'KK', 'KXK'].map(materialVsText)).toEqual(['炮士 vs 士', '车兵 vs 士士象象', '单帅 vs 单将', ''])
})

/*
 * Tests the table files as they are on disk: their form and order, a sample of their mate lengths,
 * and what the app's loader makes of them.
 */
import { describe, expect, it } from 'vitest'
import { loadSeriesLevels } from '@/pages/practice/endgame-tables/endgame-table'
import { RowProof } from './row-proof'
import { faultsOfTables } from './table-check'
import { readTables } from './table-files'

const tables = readTables()

describe('endgame tables', () => {
  it('have the right levels in the right order, and none twice', () => {
    expect(faultsOfTables(tables)).toEqual([])
  })

  it('say how long the shortest win takes', () => {
    // One proof serves the whole sample, since it clears its table before each search. The step of
    // 67 varies the place: level 0 of the first series, 67 of the second, 1 of the fourth.
    const proof = new RowProof()
    // a level of each easier series: prove.ts takes minutes for all of them
    const sample = tables.slice(0, 20).map((table, index) => table[(67 * index) % table.length])
    const faults = sample.map(({ position, mate }) => proof.faultOf(position, mate))
    expect(faults.filter(Boolean)).toEqual([])
  })

  it('are loaded one by one and shared', async () => {
    const [first, again, last] = await Promise.all([loadSeriesLevels(1), loadSeriesLevels(1), loadSeriesLevels(25)])
    expect(first).toEqual(tables[0].map(({ position, mate }) => [position.split(' ')[0], mate, 1]))
    // The same array, even though both calls were made before either had finished.
    expect(again).toBe(first)
    expect(last.at(-1)).toEqual([tables[24][199].position.split(' ')[0], 12, 1])
    await expect(loadSeriesLevels(26)).rejects.toThrow('26')
  })
})

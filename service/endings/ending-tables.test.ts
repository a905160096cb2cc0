/*
 * Solves real endings in a child process and waits for the tables in a temporary folder. The tests
 * share one `EndingTables` and run in order: the second relies on the first having looked at a
 * classic ending, which starts the work on the others.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { readPosition } from '../engine/position'
import { openInside } from '../testing/inside'
import { classicMaterials } from './classic-materials'
import { EndingTables } from './ending-tables'
import { materialsBelow } from './material'

const { service, close } = openInside(() => ({}))
const dataDir = mkdtempSync(path.join(tmpdir(), 'endings-'))
const tables = new EndingTables({ ...service, settings: { ...service.settings, dataDir, endingSpace: 4 } })
// The maker process is stopped before its folder is removed.
afterAll(() => {
  tables.close()
  close()
  rmSync(dataDir, { recursive: true, force: true })
})

it('solves an ending when it is first asked for, while everything goes on', async () => {
  const position = readPosition('4k4/9/9/9/4P4/9/9/9/9/4K4 w')
  // The first look only queues the material and returns null; polling asks again until its table
  // is there.
  expect(tables.find(position)).toBeNull()
  await expect.poll(() => tables.find(position)?.[0]).toEqual({ move: 'e5e6', result: 'win', plies: 7 })
})

it('goes on to the other classic endings while nobody waits, each after those that it leads to', async () => {
  await expect.poll(() => existsSync(path.join(dataDir, 'endings', 'KN-K'))).toBe(true)
  const names = classicMaterials.map(String)
  // Lists each material with a smaller one at its own place or later, where it would come too
  // late.
  const needsLater = classicMaterials.filter((material, at) => materialsBelow(material).some((one) => names.indexOf(String(one)) >= at))
  expect(needsLater).toEqual([])
})

it('knows small materials and the classic endings', () => {
  // A rook against a bare general, three pawns against a full defence, and the opening position,
  // which is neither small nor classic.
  const boards = ['3k5/9/9/9/9/9/9/9/9/R3K4', '2bakab2/9/9/P1P1P4/9/9/9/9/9/4K4', 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR']
  expect(boards.map((board) => tables.knows(readPosition(`${board} w`)))).toEqual([true, true, false])
})

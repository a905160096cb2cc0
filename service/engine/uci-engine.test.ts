/*
 * Puts the embedded engine through real searches, one after another on a single instance that is
 * closed at the end.
 */
import { afterAll, expect, it } from 'vitest'
import { startFen } from '@/rules/position'
import { readPosition } from './position'
import { UciEngine } from './uci-engine'

const engine = new UciEngine()
afterAll(() => engine.close())

it('finds a mate, keeps to the moves allowed, and stops when told', async () => {
  const mate = readPosition('4k4/R8/9/9/9/9/9/9/9/1R1K5 w')
  // The rook mates in one ply, hence 30000 - 1.
  expect((await engine.search({ position: mate, multiPv: 1, depth: 6 })).at(-1)).toEqual([{ depth: 6, score: 29_999, moves: ['b0b9'] }])
  // The greatest depth of 30 ends this search, not the ten seconds.
  expect((await engine.search({ position: mate, multiPv: 1, movetime: 10_000 })).at(-1)).toMatchObject([{ depth: 30 }])

  const start = readPosition(startFen)
  const all = await engine.search({ position: start, multiPv: 80, depth: 2 })
  // The start has 44 legal moves, so asking for 80 lines yields 44 at both depths.
  expect(all.map((lines) => lines.length)).toEqual([44, 44])
  const some = await engine.search({ position: start, multiPv: 80, depth: 1, only: ['a0a1', 'i3i4'] })
  expect(some.at(-1)?.map(({ moves }) => moves[0]).sort()).toEqual(['a0a1', 'i3i4'])

  setTimeout(() => engine.stop(), 500)
  expect((await engine.search({ position: start, multiPv: 1, movetime: 60_000 })).length).toBeGreaterThan(0)
})

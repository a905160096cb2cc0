/*
 * Runs the practice operations against a started service, through a client signed in as user 1002.
 * Service and user are shared by all tests here, so what one test writes stays for the next; they
 * don't disturb each other because each looks at another part of the progress.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startFen } from '@/rules/position'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
let client: Client
beforeAll(async () => {
  service = await startService()
  client = service.client()
  await client.signInAs(1002)
})
afterAll(() => service.close())

/**
 * Values go out as strings, so the handlers' own reading of numbers is tested too.
 */
const call = (op: string, fields: Record<string, string | number> = {}) =>
  client.api(`do=chess&op=${op}`, Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value)])))

it('passes the levels of the challenge one after the other', async () => {
  const passed: unknown[] = []
  // One call after another, as each answer depends on the level reached before: 2 is ignored at 0,
  // 1 counts, 1 again changes nothing, 2 counts, and 4 is ignored because 3 is still to come.
  for (const num of [2, 1, 1, 2, 4]) passed.push((await call('endgame_pass', { num })).data)
  expect(passed).toEqual([0, 1, 1, 2, 2].map((count) => ({ passed: count })))
  expect(await call('endgame_progress')).toMatchObject({ errno: 0, data: { passed: 2 } })
})

it('counts each win of an ending once', async () => {
  const win = (id: string, moves: number) => call('ending_catalog_pass', { id, item: 'r-vs-n', moves, fen_index: 1 })
  expect((await win('one', 9)).data).toEqual({ wins: 1, best_moves: 9 })
  expect((await win('one', 9)).data).toEqual({ wins: 1, best_moves: 9 })
  expect((await win('two', 7)).data).toEqual({ wins: 2, best_moves: 7 })
  // Each case spoils one field of a good report: the ending, the moves or the index of the
  // position.
  for (const wrong of [{ item: 'r-vs-q' }, { moves: 0 }, { fen_index: 9 }]) {
    expect(await call('ending_catalog_pass', { item: 'r-vs-n', moves: 3, fen_index: 0, ...wrong })).toMatchObject({ errno: 40001 })
  }
  // Still two wins: the refused reports have written nothing.
  expect((await call('ending_catalog_progress')).data).toEqual({
    items: [{ item_id: 'r-vs-n', wins: 2, best_moves: 7, updatetime: expect.any(Number) }],
  })
})

it('tells which positions it knows by heart', async () => {
  // Promise.all keeps the order of the positions, so 1 belongs to the lone pawn and 0 to the start
  // of a game.
  const answers = await Promise.all(['4k4/9/9/9/4P4/9/9/9/9/4K4 w', startFen].map((fen) => call('iscjk', { fen })))
  expect(answers.map(({ data }) => data)).toEqual([1, 0])
})

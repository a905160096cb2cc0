/*
 * Opens databases of different ages in a temporary directory and checks what seeds and schema
 * steps make of them. Each test closes one store or service before it opens the next on the same
 * `dataDir`, so what the later one finds comes from disk.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { accountSteps } from './accounts/schema'
import { Store } from './core/store'
import { steps } from './database'
import { purseSteps } from './purse/schema'
import { startService } from './testing/start'

let dataDir: string
beforeEach(() => {
  dataDir = mkdtempSync(path.join(tmpdir(), 'database-'))
})
afterEach(() => rmSync(dataDir, { recursive: true, force: true }))

it('brings a demo database that is in use what is new since, and nothing twice', async () => {
  // Only account and purse steps have run here. Account 1001 is what the step `seeds 1` takes as
  // the mark of a demo database.
  const old = new Store(dataDir, { ...accountSteps, ...purseSteps }, 1)
  const account = { uid: 1001, kind: 'mobile', nickname: '改过的名字', bot: 0, seen_at: 0, settings: {}, stage: 1 }
  for (const uid of [1001, 1008]) old.table('account').put({ ...account, uid })
  old.close()
  // The first start shows membership 1, and the gift of -1 takes it to 0. The second start must
  // still show 0: a seed that ran again would bring back the 1.
  for (const membership of [1, 0]) {
    const service = await startService({ dataDir })
    const client = service.client()
    await client.enterAs(1001)
    const { data } = await client.request('game.gameHandler.getMemberInfo', { uid: 1001 })
    expect(data).toMatchObject({ nickname: '改过的名字', isQvxVip: membership })
    expect(await client.request('ws.wsHandler.getScoreRecord', { type: 1 })).toMatchObject({ errno: 1 })
    await client.fetch('/dev/give', { uid: 1001, aiMembership: -1 })
    await service.close()
  }
})

it('leaves a database alone that began empty', async () => {
  const first = await startService({ dataDir, seed: 'none' })
  await first.client().signInAsGuest('device')
  await first.close()
  // The guest's account makes the database count as filled, and no seed is recorded, so `runSeeds`
  // returns early although seeding isn't turned off now.
  const second = await startService({ dataDir })
  expect(await second.client().fetch('/dev/login', { uid: 1001 })).toMatchObject({ errno: 40400 })
  await second.close()
})

it('takes the trees of older records along', () => {
  // Without this step the tree and notes still lie in `chess`; opening with all steps moves them
  // to `chess_tree`.
  const earlier = Object.fromEntries(Object.entries(steps).filter(([name]) => name !== 'records 5'))
  const before = new Store(dataDir, earlier, 0)
  const [tree, notes] = ['7747 1 0 1 7062 2 1 2', [{ id: 1, note: '"炮"\n' }]]
  before.table('chess').put({ maker: 1, origin: 0, result: 4, at: 0, open: 0, title: '旧谱', tree, notes })
  before.close()
  const after = new Store(dataDir, steps, 0)
  expect(after.table('chess_tree').find()).toEqual([{ chess: 1, tree, notes }])
  expect(after.table('chess').find()).toEqual([{ id: 1, maker: 1, origin: 0, result: 4, at: 0, open: 0, title: '旧谱' }])
  after.close()
})

/*
 * Puts a `Registry` to work over a real `Store` in a temporary folder, with one entered connection
 * that writes down the pushes it gets. Each test adds its own handlers and sends requests through
 * `answer`, then looks at the record, at the rows left behind, or at the order of answer and
 * pushes. Store, connections and registry are built anew before each test, because `add` throws on
 * a name that already has a handler.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Connections } from '../core/connections'
import { refuse } from '../core/refusal'
import { Store } from '../core/store'
import { apiOps, raw, Registry, say, socketOps } from './registry'

let dataDir: string
let store: Store
let connections: Connections
let registry: Registry
const log: string[] = []
const call = { uid: 1, login: { uid: 1, id: 'a' }, address: '' }

beforeEach(() => {
  dataDir = mkdtempSync(path.join(tmpdir(), 'registry-'))
  store = new Store(dataDir, { one: 'create table note (id integer primary key, doc text not null)' }, 0)
  connections = new Connections()
  // Only a push's name is kept, in the same list where a test notes its answer, so one comparison
  // shows which came first.
  connections.enter({ login: null, address: '', send: (name) => log.push(name), close() {}, drop() {} }, call.login)
  registry = new Registry(store, connections)
  log.length = 0
})
afterEach(() => {
  store.close()
  rmSync(dataDir, { recursive: true, force: true })
})

it('keeps all or nothing of a request, and pushes after its answer', async () => {
  function write(fails: boolean): null {
    // Row and push both come before the refusal, so that there is something of each to take back.
    store.table('note').put({ text: 'x' })
    connections.push(1, 'onMsg_undoChess', null)
    if (fails) throw refuse('不行', undefined, { why: 1 })
    return null
  }
  registry.add(socketOps({
    'game.gameHandler.vote': { who: 'user', run: () => write(true) },
    'ws.wsHandler.getChesses': { who: 'user', run: async () => write(false) },
    'game.gameHandler.zhhCollect': { who: 'user', run: () => write(false) },
  }))
  expect(await registry.answer('game.gameHandler.vote', call, {})).toEqual({ errno: 40000, message: '不行', data: { why: 1 } })
  // An answer that comes later could no longer take anything back.
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Here `run` answers a promise, as only `wait` may: the request fails as a whole, and its row
  // goes too.
  expect(await registry.answer('ws.wsHandler.getChesses', call, {})).toMatchObject({ errno: 50000 })
  error.mockRestore()
  expect(store.table('note').count()).toBe(0)

  await registry.answer('game.gameHandler.zhhCollect', call, {}).then(() => log.push('answer'))
  // Pushes leave after the answer has settled, so they get a round of the event loop to arrive.
  await new Promise((resolve) => setImmediate(resolve))
  expect(store.table('note').count()).toBe(1)
  // A single push also shows that those of the two failed requests were dropped.
  expect(log).toEqual(['answer', 'onMsg_undoChess'])
})

it('bounds what leaves something behind, for each asker', async () => {
  registry.add(apiOps({ 'login/logout': { who: 'any', mostAnHour: 2, run: () => null } }))
  // With uid 0 the tally counts by `asker`: the third request of "a" exceeds 2, while "b" has a
  // count of its own.
  const ask = async (asker: string) => (await registry.answer('login/logout', { uid: 0, login: null, address: '', asker }, {})).errno
  expect([await ask('a'), await ask('a'), await ask('a'), await ask('b')]).toEqual([0, 0, 42900, 0])
})

it('gives every answer its form', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  // An empty list takes its errno from `listEnd`, by the operation's name and, for getCollects, by
  // the `type` in the body.
  const page = { who: 'any', run: () => [] } as const
  registry.add(apiOps({
    'search/getLesson': page,
    'tieba/tag_list': page,
    'comment/countComment': { who: 'any', run: () => raw({ message: 5 }) },
    'getcoupon/regGive': { who: 'any', run: () => say('谢谢', null) },
    'pay/iap': { who: 'any', wait: () => Promise.reject(new Error('broken')) },
  }))
  registry.add(socketOps({ 'ws.wsHandler.getCollects': page, 'ws.wsHandler.searchChess': page }))
  const answers: [name: string, body: object, expected: object][] = [
    ['search/getLesson', {}, { errno: 1, data: [] }],
    ['tieba/tag_list', {}, { errno: 0, data: [] }],
    ['ws.wsHandler.searchChess', {}, { errno: 2003 }],
    ['ws.wsHandler.getCollects', { type: 'lesson' }, { errno: 1 }],
    ['ws.wsHandler.getCollects', { type: 'fen' }, { errno: 0 }],
    ['comment/countComment', {}, { errno: 0, message: 5, data: null }],
    ['getcoupon/regGive', {}, { errno: 0, message: '谢谢', data: null }],
    ['pay/iap', { receipt: 'secret' }, { errno: 50000, message: '服务繁忙，请稍后重试' }],
  ]
  for (const [name, body, expected] of answers) expect(await registry.answer(name, call, { ...body }), name).toMatchObject(expected)
  expect(JSON.stringify(error.mock.calls)).not.toContain('secret')
  error.mockRestore()
})

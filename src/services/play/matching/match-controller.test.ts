/*
 * Lets phones search against a local service whose clock the tests move, and checks what the match
 * controller shows and which rooms it opens. The cases go through the ways a search can end, then
 * the list of games and the request itself. Phones that need the push or the resend after a
 * reconnect call bind() first.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { errnoRefused } from '@/core/protocol/errno'
import { routeCancelGame, routeMatchTable } from '@/core/protocol/routes'
import { LocalService } from '../../../../service/testing/local-service'
import { TestPhone } from '../testing/test-phone'
import { buildMatchTableRequest } from './match-controller'

let service: LocalService
let one: TestPhone
let other: TestPhone
beforeEach(() => {
  service = new LocalService({ botAfter: 20 })
  ;[one, other] = [1003, 1004].map((uid) => new TestPhone(service, uid))
  for (const { match } of [one, other]) match.bind()
})
afterEach(() => service.close())

it('finds two that look for each other, and the computer for whoever is alone', async () => {
  void one.match.startMatch()
  await service.pass(1000)
  expect([one.match.getState().matching, one.opened]).toEqual([true, []])
  void other.match.startMatch()
  await service.pass(100)
  expect(one.opened).toEqual(other.opened)
  expect(one.opened).toHaveLength(1)

  // No bind() here: a room that comes with the answer to the request is taken without a push.
  const alone = new TestPhone(service, 1005)
  void alone.match.startMatch({ type: 'AI' })
  await service.pass(100)
  expect([alone.opened.length, alone.match.getState().matching]).toEqual([1, false])
})

it('changes nothing once the search was cancelled', async () => {
  void one.match.startMatch()
  await service.pass(100)
  void one.match.cancelMatch()
  await service.pass(100)
  // Had the service kept the cancelled search, this one would find an opponent.
  void other.match.startMatch()
  await service.pass(100)
  expect([one.opened, other.opened, one.match.getState().matching]).toEqual([[], [], false])
})

it('takes the game that was found although no answer came', async () => {
  // With 0 copies the answer is lost, but the request still arrives and the service searches. The
  // controller therefore goes on expecting a room after the timeout error, and takes the one that
  // comes by 21,000.
  one.line.copies = (what) => (what === `answer ${routeMatchTable}` || what === routeCancelGame ? 0 : 1)
  void one.match.startMatch()
  await service.pass(11_000)
  expect(one.match.getState()).toMatchObject({ matching: false, error: '请求超时，请重试' })
  await service.pass(10_000)
  expect(one.opened).toHaveLength(1)
})

it('searches on when the connection is back, and finds the game that was made meanwhile', async () => {
  void one.match.startMatch()
  await service.pass(100)
  one.cut()
  await service.pass(1000)
  one.comeBack()
  await service.pass(100)
  // By now the resumed connection has made the controller send its search again, so there is
  // somebody to find.
  void other.match.startMatch()
  await service.pass(100)
  expect([one.opened.length, other.opened.length]).toEqual([1, 1])

  const refused = new TestPhone(service, 1005)
  refused.match.bind()
  void refused.match.startMatch()
  await service.pass(100)
  // Set after the first search went out, so that the repeated one is refused; the user then reads
  // the reconnect text, not the service's message.
  refused.line.override = (route) => (route === routeMatchTable ? { errno: errnoRefused, message: '稍后再试', data: null } : null)
  refused.cut()
  refused.comeBack()
  await service.pass(100)
  expect(refused.match.getState()).toMatchObject({ matching: false, error: '重连后重发匹配失败，请重试' })
})

it('lists the games that can be watched, the newest answer last', async () => {
  void one.match.startMatch()
  void other.match.startMatch()
  await service.pass(100)
  const watcher = new TestPhone(service, 1005)
  watcher.line.delay = 300
  void watcher.match.loadTables({ type: 2 })
  await service.pass(10)
  // With the shorter delay the second answer overtakes the first, whose list must then be dropped.
  watcher.line.delay = 20
  void watcher.match.loadTables()
  await service.pass(1000)
  expect(watcher.match.getState()).toMatchObject({ loading: false, tables: [{ roomID: Number(one.opened[0]) }] })
  watcher.cut()
  await watcher.match.loadTables()
  const failed = { error: '网络未连接，请检查网络后重试', tables: { length: 1 } }
  expect(watcher.match.getState()).toMatchObject(failed)
  // A failed update leaves the state alone, so the error seen is still that of loadTables() above.
  await watcher.match.updateTables()
  expect(watcher.match.getState()).toMatchObject(failed)
  watcher.comeBack()
  void watcher.match.updateTables()
  expect(watcher.match.getState().loading).toBe(false)
  await service.pass(1000)
  expect(watcher.match.getState()).toMatchObject({ error: '', tables: { length: 1 } })
})

it('sends its rule over the usual one', () => {
  // The given gametime '600' replaces the default, while steptime, not given, stays at the default
  // '90'.
  const { type, extend_createsetting } = buildMatchTableRequest({ type: 'AI', time_rule: { gametime: '600' } })
  expect([type, extend_createsetting.time_rule]).toEqual(['AI', expect.objectContaining({ gametime: '600', steptime: '90' })])
})

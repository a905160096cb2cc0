/*
 * Tests the service from outside, through clients that talk to it over HTTP and a socket. Most
 * tests share one service, started before the first and closed after the last, so accounts and
 * clock changes carry over from test to test. A client usually signs in over HTTP, connects its
 * socket and then enters with that login, and the tests check what is refused when a step is left
 * out. The last test starts processes of its own, since it has to kill one.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { connect, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startFen } from '@/rules/position'
import { spawnService, type SpawnedService } from './testing/spawn'
import { startService, type TestService } from './testing/start'

/**
 * Compares the errno alone and lets message and data be anything, so ok also says nothing about
 * the data that came back.
 */
const refused = (errno: number) => expect.objectContaining({ errno })
const ok = refused(0)

let service: TestService
// One service for the whole file: a new test should take device names and uids that no other test
// uses, or it meets their accounts and settings.
beforeAll(async () => {
  service = await startService()
})
afterAll(() => service.close())

it('lets a client find the game server, sign in as a guest, enter and ask', async () => {
  const client = service.client()
  const lines = await client.api<{ servers: { web: string } }>('do=common&op=getWsServer', { isProduction: '0' })
  const { port } = new URL(service.url)
  expect(lines.data.servers.web).toBe(`127.0.0.1:${port},localhost:${port}`)

  // 10001 goes to the first guest of this service, so no test before this one may sign a guest in.
  expect(await client.signInAsGuest('device-1')).toMatchObject({ is_new: 1, uid: 10_001 })
  await client.connect(lines.data.servers.web.split(',')[0])
  // The HTTP sign-in alone does not count for the socket: until it has entered, requests get
  // 50001.
  expect(await client.request('ws.wsHandler.getCommonData')).toEqual({ errno: 50001, message: '请先登录', data: null })
  expect(await client.enter()).toEqual({ errno: 0, message: '', data: null })
  expect(await client.request('ws.wsHandler.updateSetting', { type: 'sound', value: 0 })).toEqual(ok)
  expect(await client.request('ws.wsHandler.getCommonData')).toMatchObject({
    errno: 0,
    data: { self_setting: { sound: 0, message: 1 }, member_info: { uid: 10_001, login: 'yk', mobile: '', aiguanka: 1 } },
  })
  expect(await client.request('game.gameHandler.zhhCollect')).toEqual({ errno: 50100, message: '该功能暂未开放', data: null })
  expect(await client.api('do=login&op=mpAppid')).toEqual(refused(50100))

  // The device leads back to the same account.
  const again = service.client()
  // A known device gets its old uid, and is_new is left out of the answer instead of being 0.
  const { uid, is_new } = await again.signInAsGuest('device-1')
  expect([uid, is_new]).toEqual([10_001, undefined])
})

it('enters nobody without his own login', async () => {
  const [owner, thief] = [service.client(), service.client()]
  await owner.signInAsGuest('owner')
  await thief.signInAsGuest('thief')
  await thief.connect()
  const { uid, originuid } = owner.login!
  // Claims that lack the owner's originuid or pair it with another uid. Uid and originuid have to
  // belong together, whichever of the two handlers is asked.
  for (const claim of [{ uid }, { uid, originuid: thief.login!.originuid }, { uid: thief.login!.uid, originuid }, { uid, originuid: 1 }]) {
    expect(await thief.request('connector.entryHandler.enter', claim)).toEqual(refused(50002))
    expect(await thief.request('game.gameHandler.initialize', claim)).toEqual(refused(50002))
  }
  expect(await thief.request('game.gameHandler.initialize', owner.login!)).toEqual(ok)
  // An accepted initialize does not enter the socket, so this is still refused with 50001.
  expect(await thief.request('ws.wsHandler.getCommonData', { uid })).toEqual(refused(50001))

  await thief.enter()
  // The answer follows the login that entered the socket; the uid in the body changes nothing.
  expect(await thief.request('ws.wsHandler.getCommonData', { uid })).toMatchObject({ data: { member_info: { uid: thief.login!.uid } } })
})

it('tells the older login when another one enters, and ends it', async () => {
  const [first, tab, second] = [service.client(), service.client(), service.client()]
  await first.signInAs(1001)
  // Two sockets with one login, as with two tabs. They live side by side, and only another login
  // for the account ends them.
  tab.login = first.login
  await second.signInAs(1001)
  for (const client of [first, tab]) {
    await client.connect()
    expect(await client.enter()).toEqual(ok)
  }
  expect([first.pushes, tab.pushes]).toEqual([[], []])

  await second.connect()
  // Starts waiting before the second login enters, because the older sockets may be closed before
  // its answer arrives.
  const ends = Promise.all([first.ended(), tab.ended()])
  expect(await second.enter()).toEqual(ok)
  expect(await ends).toEqual(['io server disconnect', 'io server disconnect'])
  expect(first.pushes).toEqual([['onKick', { errno: 0, message: '', data: null }]])
  await first.connect()
  // Connecting still works but entering does not: the login itself has ended, not just its socket.
  expect(await first.enter()).toEqual(refused(50002))
})

it('ends exactly the login that signs out', async () => {
  const [leaving, other] = [service.client(), service.client()]
  // The same device name gives both clients the same account, but each has a login of its own.
  await leaving.signInAsGuest('shared')
  await other.signInAsGuest('shared')
  await leaving.connect()
  await leaving.enter()
  expect(await leaving.api('do=login&op=logout')).toEqual(ok)
  // The sign-out came over HTTP, yet it takes effect at once on the socket that is already open.
  expect(await leaving.request('ws.wsHandler.getCommonData')).toEqual(refused(50001))
  expect(await leaving.enter()).toEqual(refused(50002))
  await other.connect()
  expect(await other.enter()).toEqual(ok)
})

it('refuses what it cannot read and goes on serving others', async () => {
  const [hostile, friend] = [service.client(), service.client()]
  await hostile.connect()
  await friend.signInAs(1002)
  await friend.connect()
  await friend.enter()

  // Valid JSON, 200,000 arrays deep, which can exhaust the stack of a parser that calls itself for
  // each level.
  const deep = `{"a":${'['.repeat(200_000)}${']'.repeat(200_000)}}`
  const answers: unknown[] = []
  // Gathers the raw answers, because the broken frames below are not sent through request and
  // nothing else waits for them.
  hostile.socket!.on('message', (answer) => answers.push(answer))
  const header = '\0\0\0\x09\x03abc'
  const frames = ['', 'x', '\0\0\0\x09\xffabc', `${header}{`, `${header}[]`, '中文中文中文', { id: 1 }, null, 7]
  for (const frame of frames) hostile.socket!.emit('message', frame)
  // Comes as two packets.
  hostile.socket!.emit('message', Buffer.from('binary'))
  hostile.socket!.emit('probe', 'no function')
  // This readable request goes last, so its answer also marks the point where those to the broken
  // frames are in. The name exists on every plain object and must not be found as a handler.
  expect(await hostile.request('game.gameHandler.toString')).toEqual(refused(40400))
  // Eleven refusals: nine frames, the binary message and the probe. The slice drops the answer to
  // the readable request.
  expect(answers.slice(0, -1)).toEqual([...frames, 0, 0].map(() => ({ id: expect.any(Number), body: refused(40001) })))

  // Hidden from the outer reader, and for people with a login, whose pictures may be long.
  await hostile.signInAsGuest('hostile')
  await hostile.enter()
  const before = answers.length
  hostile.socket!.emit('message', `${header}${deep}`)
  const hidden = JSON.stringify(header + deep).replaceAll('[', '\\u005b')
  // Written straight to the engine as a finished socket.io event packet, because emit would encode
  // the text itself and leave the brackets unescaped.
  hostile.socket!.io.engine.write(`2["message",${hidden}]`)
  await expect.poll(() => answers.slice(before)).toEqual([{ id: 0, body: refused(40001) }, { id: 9, body: refused(40001) }])

  const post = (path: string, body: string) => fetch(new URL(path, service.url), { method: 'POST', body }).then((reply) => reply.json())
  expect(await post('/api?do=login', 'x'.repeat(20 * 1024 * 1024))).toEqual({ errno: 40001, message: '内容过大', data: null })
  expect(await post('/api?do=common&op=getText&sign=1', '')).toEqual(refused(40002))
  expect(await post('/track', deep.slice(0, 60_000))).toEqual(refused(40001))
  // Like toString above, a name that a plain lookup in an object would find without anyone having
  // registered it.
  expect(await hostile.api('do=__proto__&op=x')).toEqual(refused(40400))

  const { hostname, port } = new URL(service.url)
  // A thousand open connections that never send a byte. A user already connected must still get
  // answers, and a new guest must still get in.
  const silent = await Promise.all(
    Array.from({ length: 1000 }, () => new Promise<Socket>((resolve) => {
      const socket = connect(Number(port), hostname, () => resolve(socket))
    })),
  )
  expect(await friend.request('ws.wsHandler.getCommonData')).toEqual(ok)
  expect(await hostile.signInAsGuest('late')).toMatchObject({ is_new: 1 })
  for (const socket of silent) socket.destroy()
})

it('takes pictures from users, and from visitors nothing long, whatever way they come', async () => {
  const long = { x: 'x'.repeat(200_000) }
  // Both transports are tried, since each carries a long message in its own way.
  for (const transports of [['websocket'], ['polling']]) {
    const [visitor, user] = [service.client(), service.client()]
    await visitor.connect(undefined, transports)
    const end = visitor.ended()
    // Nobody waits for this answer: the connection is cut instead, and that is what the test
    // awaits.
    void visitor.request('common/getText', long)
    expect(await end).toMatch(/^transport/)
    await user.signInAsGuest('pictures')
    await user.connect(undefined, transports)
    await user.enter()
    // The refusal is about the unknown name, not the size, so the long message was read in full.
    expect(await user.request('game.gameHandler.toString', long)).toEqual(refused(40400))
  }
  expect(await service.client().api('do=common&op=getText', long)).toEqual({ errno: 40001, message: '内容过大', data: null })
})

it('answers others between the long requests of one', async () => {
  const [busy, other] = [service.client(), service.client()]
  await Promise.all([busy.enterAs(1004), other.enterAs(1005)])
  // Two pieces go out and come back, so the position repeats every four plies and the 1900 moves
  // can be made by cycling through these.
  const there = ['7747', '7062', '4777', '6270']
  const moves = Array.from({ length: 1900 }, (_, ply) => ` ${there[ply % 4]} ${ply + 1} ${ply} ${ply}`).join('')
  const game = { moves, source: 'man_machine', fen: startFen, newnotes: '[]', chessid: '', computer: 'black', level: 2, result: 3, reason: '' }
  const order: string[] = []
  const saves = Array.from({ length: 10 }, () => busy.request('ws.wsHandler.saveChess', game).then(({ errno }) => order.push(`saved ${errno}`)))
  // Waits for the first save, so that the other request is sent while the service is busy with the
  // rest.
  await Promise.race(saves)
  await other.request('ws.wsHandler.getCommonData').then(() => order.push('other'))
  // At most eight entries, one of them the other's, means at least three of the ten saves were
  // still waiting when it was answered.
  expect(order.length).toBeLessThan(9)
  await Promise.all(saves)
  expect(order.filter((entry) => entry === 'saved 0')).toHaveLength(10)
})

it('breaks on request, so that an app can be watched coping', async () => {
  const client = service.client()
  await client.signInAs(1003)
  await client.connect()
  await client.enter()
  const setting = 'ws.wsHandler.updateSetting'
  await client.fetch('/dev/fail', { op: setting, errno: 70000, message: '换线' })
  // The ordered failure is used up by one request; the same operation succeeds right after it.
  expect(await client.request(setting, { type: 'sound', value: 1, mobile: '13800001003' })).toEqual({ errno: 70000, message: '换线', data: null })
  expect(await client.request(setting, { type: 'sound', value: 1 })).toEqual(ok)
  // The log holds the failed request too, oldest first, with the phone number masked.
  expect(await client.fetch(`/dev/log?op=${setting}&uid=1003`)).toMatchObject({ data: [{ uid: 1003, body: { type: 'sound', mobile: '***' } }, {}] })

  await client.fetch('/dev/push', { uid: 1003, name: 'onMsg_check', data: { a: 1 } })
  await expect.poll(() => client.pushes).toEqual([['onMsg_check', { errno: 0, message: '', data: { a: 1 } }]])
  const end = client.ended()
  await client.fetch('/dev/drop', { uid: 1003 })
  // The connection breaks without a goodbye from the server, unlike the "io server disconnect" of
  // a login that was replaced.
  expect(await end).toBe('transport close')

  await client.connect()
  // Moves the clock of the shared service by 91 days, after which the login is refused. Tests that
  // rely on an older login have to come before this.
  await client.fetch('/dev/clock', { ms: 91 * 86_400_000 })
  expect(await client.enter()).toEqual(refused(50002))
  // Either header marks a request from another site, for which the address answers as if it did
  // not exist.
  const foreign: [string, string][] = [['Origin', 'http://elsewhere.example'], ['Sec-Fetch-Site', 'cross-site']]
  for (const header of foreign) {
    expect((await fetch(new URL('/dev/login?uid=1001', service.url), { headers: [header] })).status).toBe(404)
  }
})

it('loses nothing that it has answered when it is killed', async () => {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'service-'))
  const running: SpawnedService[] = []
  try {
    running.push(await spawnService({ DATA_DIR: dataDir }))
    const before = running[0]!.client()
    await before.signInAsGuest('survivor')
    await before.connect()
    await before.enter()
    const end = before.ended()
    // Each write is answered before the next is sent, and the last value is 49 % 3 = 1, which is
    // what the second process must return.
    for (let value = 0; value < 50; value++) await before.request('ws.wsHandler.updateSetting', { type: 'play_over', value: value % 3 })
    running[0]!.kill()
    expect(await end).toBe('transport close')

    running.push(await spawnService({ DATA_DIR: dataDir }))
    const after = running[1]!.client()
    // Reuses the login from before the kill, so the login has to have survived as well as the
    // setting.
    after.login = before.login
    await after.connect()
    expect(await after.enter()).toEqual(ok)
    expect(await after.request('ws.wsHandler.getCommonData')).toMatchObject({ data: { self_setting: { play_over: 1 } } })
    after.close()
  } finally {
    // Kills the processes before removing the directory they write to, even when an expectation
    // failed midway.
    for (const one of running) one.kill()
    rmSync(dataDir, { recursive: true, force: true })
  }
})

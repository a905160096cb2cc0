/*
 * Checks how ConnectionManager dials, enters, retries and changes lines, without a real network or
 * real time. A real SocketClient runs on a fake transport, and a ManualClock moves only when a
 * test advances it, so dial times can be compared exactly. setUp() wires the manager to the
 * transport and to a seen record that collects the effects. The offline, background and dialog
 * states live in a shared module and are therefore reset around each test.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { ConnectionManager } from './connection-manager'
import { connectionHooks, connectionUiState, setAppBackground, setOffline } from './connection-state'
import { buildRuntimeConfig } from './runtime-config'
import type { Line } from './server-lines'
import { SocketClient, type SocketAdapter } from './socket-client'

/** A line of its own: it answers, refuses, or says nothing until it is told to. */
class FakeTransport implements SocketAdapter {
  /**
   * Read at the moment of a dial: a change affects the next connect(), not one that is already
   * pending.
   */
  behaviour: 'answers' | 'refuses' | 'silent' = 'answers'
  /**
   * What the probe reports. Set to false while the id stays, it plays a connection that died
   * without a disconnect event.
   */
  alive = true
  readonly dials: { at: number; host: string }[] = []
  onLost = (_reason: string) => {}
  private readonly clock: ManualClock
  private id = 0
  /**
   * The settlers of the latest dial, which accept() and disconnect() use. Settling a promise a
   * second time has no effect, so they may stay here after an answer.
   */
  private opening: { resolve(): void; reject(error: Error): void } | null = null

  constructor(clock: ManualClock) {
    this.clock = clock
  }

  connect({ host }: Line): Promise<void> {
    // A new dial first rejects the pending one, so at most one handshake is open at a time.
    this.disconnect()
    this.dials.push({ at: this.clock.now(), host })
    return new Promise((resolve, reject) => {
      this.opening = { resolve, reject }
      if (this.behaviour === 'answers') this.accept()
      if (this.behaviour === 'refuses') reject(new Error('refused'))
    })
  }

  accept(): void {
    // The count of dials serves as the id, so a replaced connection gets a different one: s1, then
    // s2.
    this.id = this.dials.length
    this.opening?.resolve()
  }

  lose(reason = 'transport close'): void {
    // The id goes first, so that the manager already finds no connection when it hears of the
    // loss.
    this.id = 0
    this.onLost(reason)
  }

  /**
   * Closes without calling onLost, unlike lose(): a close from this side isn't reported as a loss.
   */
  disconnect(): void {
    this.opening?.reject(new Error('socket closed by client'))
    this.opening = null
    this.id = 0
  }

  getSocketId = () => (this.id ? `s${this.id}` : '')
  probeTransport = () => Promise.resolve(this.alive)
  send = () => Promise.reject(new Error('socket not connected'))
  onEvent = () => {}
}

const stored = { host: 'own', port: 1 }

/**
 * The enter option decides how entering the session ends: true marks it as entered, while null or
 * a rejection leaves the connection up without a session.
 */
function setUp({ enter = () => Promise.resolve<boolean | null>(true) } = {}) {
  const clock = new ManualClock()
  const transport = new FakeTransport(clock)
  const seen = { enters: 0, resumed: 0, connected: false, lines: [] as Line[], redirect: false, user: true }
  // Does nothing until the manager hands over its handler through onNetwork.
  let report = (_network: { online: boolean }) => {}
  const manager = new ConnectionManager({
    clock,
    client: new SocketClient(transport, { onConnectionChange: (connected) => (seen.connected = connected) }),
    getRuntimeConfig: () => buildRuntimeConfig(stored, {}, ''),
    async performEnter() {
      seen.enters++
      const entered = await enter()
      if (entered) manager.markEnterSuccess()
      return entered
    },
    isRedirectPending: () => seen.redirect,
    hasStoredSession: () => seen.user,
    checkSessionOrRedirect: () => true,
    waitWsConfigHint: () => Promise.resolve(),
    refetchWsLine: () => Promise.resolve(false),
    storeChosenLines: (lines) => (seen.lines = lines),
    onNetwork: (handler) => (report = handler),
    hooks: connectionHooks({ clock, track: () => {}, onResumed: () => seen.resumed++ }),
  })
  transport.onLost = (reason) => manager.onIoDisconnect(reason)
  const start = clock.now()
  // The dial times in seconds since the setup, which the tests compare with whole schedules.
  const seconds = () => transport.dials.map(({ at }) => (at - start) / 1000)
  return { clock, transport, manager, seen, seconds, report: (online: boolean) => report({ online }) }
}

/**
 * Turns a rejection into its message, which also keeps an expected failure from surfacing as an
 * unhandled rejection. A success gives 'no failure', so a test can't pass by mistake.
 */
const failure = (work: Promise<unknown>) => work.then(() => 'no failure', (error: Error) => error.message)

beforeEach(() => {
  setOffline(false)
  setAppBackground(false)
})
// A test may end with the lost connection dialog showing. The state is shared, so the next test
// would start with it if the reconnection weren't noted here.
afterEach(() => {
  connectionHooks({ clock: new ManualClock(), track: () => {}, onResumed: () => {} }).noteReconnected()
})

describe('the connection', () => {
  it('is dialled and entered once for all who wait', async () => {
    const { manager, transport, seen } = setUp()
    await Promise.all([manager.ensureConnected(), manager.ensureConnected()])
    await manager.ensureConnected()
    // resumed stays 0: a first connection that its callers waited for is no return.
    expect([transport.dials.length, seen.enters, seen.connected, seen.resumed]).toEqual([1, 1, true, 0])
  })

  it('counts when it comes after its callers have given up', async () => {
    const { manager, clock, transport, seen } = setUp()
    transport.behaviour = 'silent'
    const waiting = Promise.all([failure(manager.ensureConnected()), failure(manager.ensureConnected())])
    await clock.advance(8000)
    expect(await waiting).toEqual(Array(2).fill('连接游戏服超时（>8000ms）：网络不可达或服务不可用'))
    // 8 s and 4 s make 12 s, still within the half minute that a dial may take. The late answer is
    // used without a second dial, and it counts as resumed, since nobody was waiting any more.
    await clock.advance(4000)
    transport.accept()
    await clock.advance(0)
    expect([manager.isEntered(), seen.enters, seen.resumed]).toEqual([true, 1, 1])
  })

  it('is given up after half a minute, and then tried again', async () => {
    const { manager, clock, transport, seconds } = setUp()
    transport.behaviour = 'silent'
    void failure(manager.ensureConnected())
    await clock.advance(29_999)
    expect(seconds()).toEqual([0])
    // The last millisecond completes 30,000: the silent dial is dropped and the next begins in the
    // same instant.
    await clock.advance(1)
    expect(seconds()).toEqual([0, 30])
  })

  it('is dialled anew when the line was lost during a handshake and is back', async () => {
    const { manager, clock, transport, seen, seconds } = setUp()
    transport.behaviour = 'silent'
    void failure(manager.ensureConnected())
    await clock.advance(5000)
    transport.behaviour = 'answers'
    // hurry() at 5 s doesn't cut the handshake off at once. The new dial comes at 8 s, long before
    // the usual 30 s.
    manager.hurry()
    await clock.advance(3000)
    expect([seconds(), seen.enters]).toEqual([[0, 8], 1])
  })

  it('stays usable when the session could not be entered', async () => {
    const { manager, seen } = setUp({ enter: () => Promise.reject(new Error('socket closed')) })
    await manager.ensureConnected()
    expect([manager.isReady(), manager.isEntered()]).toEqual([true, false])
    // A failed entry can be repeated on the same connection: the second attempt is counted, and
    // its rejection arrives as null.
    expect([await manager.recoverUserSession(), seen.enters]).toEqual([null, 2])
  })
})

describe('a lost connection', () => {
  // The first 0 is the original connection and the second the immediate retry. The pauses after
  // that are 1, 2, 4, 8, 16 and 16 s, which gives 1, 3, 7, 15, 31 and 47. In the background there
  // is just the immediate retry, offline none.
  it.each([
    ['in the foreground', () => {}, [0, 0, 1, 3, 7, 15, 31, 47], true],
    ['in the background', () => setAppBackground(true), [0, 0], false],
    ['while offline', () => setOffline(true), [0], false],
  ])('is tried again, %s', async (_name, arrange, dials, dialog) => {
    const { manager, clock, transport, seconds } = setUp()
    await manager.ensureConnected()
    arrange()
    transport.behaviour = 'refuses'
    transport.lose()
    // Stops 1 ms before the dial at 31 s, when the dialog must not show yet. The second advance
    // brings the time to 50 s, after the dial at 47 s and before another is due.
    await clock.advance(30_999)
    expect(connectionUiState.lostConnection).toBe(false)
    await clock.advance(19_001)
    expect(seconds()).toEqual(dials)
    expect(connectionUiState.lostConnection).toBe(dialog)
  })

  it('comes back entered, and everybody hears of it once', async () => {
    const { manager, clock, transport, seen } = setUp()
    await manager.ensureConnected()
    transport.behaviour = 'refuses'
    transport.lose()
    await clock.advance(5000)
    transport.behaviour = 'answers'
    // By 5 s the retries at 0, 1 and 3 s have been refused and the next is due at 7 s. The caller
    // doesn't wait for it; afterwards no timer of the loop may be left, hence the check of
    // clock.pending.
    await manager.ensureConnected()
    expect([seen.resumed, manager.isEntered(), connectionUiState.reconnecting]).toEqual([1, true, false])
    await clock.advance(100_000)
    expect([seen.resumed, clock.pending]).toEqual([1, 0])
  })

  it('comes back at once when the network does', async () => {
    const { manager, clock, transport, seen, report } = setUp()
    // Has to come before report() is used, which needs the manager's handler.
    manager.initNetworkResumeReconnect()
    await manager.ensureConnected()
    setOffline(true)
    transport.lose()
    await clock.advance(20_000)
    setOffline(false)
    report(true)
    // Far less than the pauses the retries had grown to: the report itself must bring the
    // connection back.
    await clock.advance(400)
    expect([manager.isEntered(), seen.resumed]).toEqual([true, 1])
  })

  // Both are the Socket.IO reasons for a deliberate close, by the server or by this side, so
  // neither a dial nor a timer may follow.
  it.each(['io server disconnect', 'io client disconnect'])('stays away after "%s"', async (reason) => {
    const { manager, clock, transport } = setUp()
    await manager.ensureConnected()
    transport.lose(reason)
    await clock.advance(60_000)
    expect([transport.dials.length, clock.pending]).toEqual([1, 0])
  })

  it('is forgotten with the login', async () => {
    const { manager, clock, transport, seen } = setUp()
    await manager.ensureConnected()
    transport.behaviour = 'refuses'
    transport.lose()
    // The login goes after the loss. The immediate retry is still made, which explains the two
    // dials, but the loop ends there instead of going on for the minute.
    seen.user = false
    await clock.advance(60_000)
    expect([transport.dials.length, connectionUiState.reconnecting]).toEqual([2, false])
  })
})

describe('back in the foreground', () => {
  it('a connection that died unnoticed is replaced and entered again', async () => {
    const { manager, clock, transport, seen } = setUp()
    await manager.ensureConnected()
    // The control case: the probe succeeds, so the connection is kept and no dial is added.
    await manager.verifyAndResumeConnection()
    expect(transport.dials.length).toBe(1)
    transport.alive = false
    await manager.verifyAndResumeConnection()
    await clock.advance(0)
    expect([transport.dials.length, seen.enters, seen.resumed, manager.isEntered()]).toEqual([2, 2, 1, true])
  })

  it('a waiting loop tries at once, and a failed dial begins one', async () => {
    const { manager, clock, transport, seconds } = setUp()
    transport.behaviour = 'refuses'
    await manager.verifyAndResumeConnection()
    await clock.advance(5000)
    // The first 0 is the dial of the check itself, the second the first try of the loop that its
    // failure began. The next would be due at 7 s, so the dial at 5 s comes from the second check.
    expect(seconds()).toEqual([0, 0, 1, 3])
    await manager.verifyAndResumeConnection()
    await clock.advance(0)
    expect(seconds().at(-1)).toBe(5)
  })
})

describe('a change of the line', () => {
  const wsServers = ['a', 'b', 'c'].map((host) => ({ host, port: 9 }))

  it('goes to the line of the user, and the next caller enters there', async () => {
    const { manager, transport, seen } = setUp()
    await manager.ensureConnected()
    await manager.reconnectAfterHttpLogin({ data: { wsServers, userinfo: { uid: 5 } } })
    // User 5 among three lines lands on index 5 % 3 = 2, which is c. The change connects but
    // doesn't enter; the ensureConnected() below enters on that same connection, so the dials stay
    // at two.
    expect([transport.dials.at(-1)?.host, seen.lines, manager.isEntered()]).toEqual(['c', [{ host: 'c', port: 9 }], false])
    await manager.ensureConnected()
    expect([seen.enters, transport.dials.length]).toEqual([2, 2])
  })

  it.each([
    ['no lines', [], '未返回可用游戏服线路'],
    ['a line without a port', [{ host: 'a', port: 0 }], 'host/port 无效'],
  ])('leaves the old user’s connection even with %s, and enters the new user by itself', async (_name, lines, message) => {
    const { manager, clock, transport, seen } = setUp()
    await manager.ensureConnected()
    transport.behaviour = 'refuses'
    expect(await failure(manager.reconnectAfterHttpLogin({ data: { wsServers: lines, uid: 5 } }))).toContain(message)
    // Even a login answer without a usable line has to end the old connection, or the new user
    // would go on in the session of the old one.
    expect([seen.connected, manager.isEntered()]).toEqual([false, false])
    transport.behaviour = 'answers'
    await clock.advance(1000)
    expect([seen.enters, manager.isEntered()]).toEqual([2, true])
  })

  it('fails for those who joined it as well', async () => {
    const { manager, transport } = setUp()
    transport.behaviour = 'refuses'
    const change = failure(manager.reconnectConnector('a', 9))
    const joined = failure(manager.ensureConnected())
    // Line a is dialled once for both callers, and both get its refusal. The second dial already
    // goes to the configured address, own.
    expect([await change, await joined, transport.dials.map(({ host }) => host)]).toEqual(['refused', 'refused', ['a', 'own']])
  })

  it('overtaken, leaves the newer dial alone', async () => {
    const { manager, clock, transport, seen } = setUp()
    transport.behaviour = 'silent'
    const first = failure(manager.reconnectConnector('a', 9))
    await clock.advance(0)
    const second = manager.reconnectConnector('b', 9)
    // The overtaken caller gets the manager's own message, not the transport's 'socket closed by
    // client'. Its failure must not close the dial to b, which accept() then answers.
    expect(await first).toBe('dial superseded')
    transport.accept()
    await second
    expect([transport.dials.map(({ host }) => host), seen.connected]).toEqual([['a', 'b'], true])
  })

  it('by hand happens once in three seconds', async () => {
    const { manager, clock, transport } = setUp()
    await manager.ensureConnected()
    // A silent line starts no retries in this short time, as a refusing one would, so the count
    // grows by the forced dials alone.
    transport.behaviour = 'silent'
    manager.forceReconnectNow({ dropCurrent: true })
    manager.forceReconnectNow({ dropCurrent: true })
    await clock.advance(2999)
    manager.forceReconnectNow({ dropCurrent: true })
    expect(transport.dials.length).toBe(2)
    // Exactly 3000 ms after the first forced dial the next is let through. The ignored calls in
    // between, at 0 and 2999 ms, haven't extended the wait.
    await clock.advance(1)
    manager.forceReconnectNow({ dropCurrent: true })
    await clock.advance(0)
    expect(transport.dials.length).toBe(3)
  })

  it('that is watched is replaced soon after it has died, as long as somebody watches it', async () => {
    const { manager, clock, transport } = setUp()
    await manager.ensureConnected()
    const stop = manager.watchLine()
    await clock.advance(30_000)
    expect(transport.dials.length).toBe(1)
    // alive stays false after the replacement, so the second connection is found dead too and the
    // watch has to dial a third time.
    transport.alive = false
    await clock.advance(4300)
    expect(transport.dials.length).toBe(2)
    transport.behaviour = 'silent'
    await clock.advance(6300)
    expect(transport.dials.length).toBe(3)
    // What was lost in the middle of a handshake never ends.
    transport.behaviour = 'answers'
    transport.alive = true
    // The third dial was silent and remains pending although the line answers again. The watch has
    // to give it up and dial a fourth time.
    await clock.advance(12_000)
    expect([transport.dials.length, manager.isReady()]).toEqual([4, true])
    stop()
    await clock.advance(30_000)
    // After stop() neither a dial nor a timer may remain.
    expect([transport.dials.length, clock.pending]).toEqual([4, 0])
  })
})

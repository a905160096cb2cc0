/*
 * Drives the transport through a fake socket and a hand-moved clock, so that replies, timeouts and
 * lost connections happen exactly when a test says so. `setUp` builds the transport and keeps
 * every socket it opens; a test then plays the server by calling `report` on one of them and
 * compares what was sent, answered or pushed. The last table checks which scheme a line is reached
 * by.
 */
import { expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { EventEmitter } from '@/core/event-emitter'
import { lineOrigin } from './line-origin'
import { ServiceTime } from './service-time'
import { SocketTransport, type ClientSocket } from './socket-transport'

type Heard = (...args: unknown[]) => void

class FakeSocket implements ClientSocket {
  connected = false
  id = 'x'
  readonly sent: unknown[][] = []
  private readonly events = new EventEmitter<Record<string, unknown[]>>()
  private any: (name: string, ...args: unknown[]) => void = () => {}

  /**
   * The emitter carries one value for each event, so the arguments travel as an array and are
   * spread again here.
   */
  on = (name: string, handler: Heard) => this.events.on(name, (args) => handler(...args))
  onAny = (handler: typeof this.any) => (this.any = handler)
  emit = (...args: unknown[]) => this.sent.push(args)
  /**
   * Reports synchronously, which puts the transport to the test: it must have let go of the socket
   * before it closes it.
   */
  disconnect = () => this.report('disconnect', 'io client disconnect')

  open(): void {
    // Set before the report, as a real socket is already connected when its handlers run.
    this.connected = true
    this.report('connect')
  }

  report(name: string, ...args: unknown[]): void {
    // Connecting and disconnecting stay hidden from the catch-all handler, as in Socket.IO. A
    // 'message' reaches both kinds of handler, so a push inside it would be heard twice if the
    // transport didn't skip that name.
    if (name === 'disconnect') this.connected = false
    else if (name !== 'connect') this.any(name, ...args)
    this.events.emit(name, args)
  }
}

function setUp(ioSendMode = 'pinusBinarySend') {
  const clock = new ManualClock()
  const sockets: FakeSocket[] = []
  const onIoDisconnect = vi.fn()
  const serviceTime = new ServiceTime(clock)
  const transport = new SocketTransport({
    ...{ clock, serviceTime, onIoDisconnect, ioSendMode, native: true, wsProtocol: '', timeoutMs: 10_000, ioConnectTimeoutMs: 1 },
    ...{ socketPath: '/socket.io', ioTransports: ['polling', 'websocket'] },
    open(_origin, { transports }) {
      // The options list polling first, yet a native app must ask for the websocket alone.
      expect(transports).toEqual(['websocket'])
      const socket = new FakeSocket()
      sockets.push(socket)
      return socket
    },
  })
  async function connect(): Promise<FakeSocket> {
    // The transport opens its socket synchronously, so the newest one in the list belongs to this
    // call. It has to be opened before the await, which would otherwise wait forever.
    const opening = transport.connect({ host: 'h', port: 1 })
    const socket = sockets.at(-1) ?? new FakeSocket()
    socket.open()
    await opening
    return socket
  }
  return { clock, serviceTime, transport, connect, sockets, onIoDisconnect }
}

const failure = (work: Promise<unknown>) => work.then(() => 'no failure', (error: Error) => error.message)

it('frames requests and finds their replies', async () => {
  const { transport, connect } = setUp()
  const socket = await connect()
  const replies = [transport.send('game.gameHandler.getPlayData', null), transport.send('a.b.c', { x: '将' }), transport.send('r', {})]
  // Index 0 holds the probe sent on opening. The frame has the id in four bytes, the route's
  // length in one (0x1c is 28), the route and the body as JSON; a null body goes out as {}.
  expect(socket.sent[1]).toEqual(['message', '\0\0\0\x01\x1cgame.gameHandler.getPlayData{}'])
  expect(socket.sent[2]).toEqual(['message', '\0\0\0\x02\x05a.b.c{"x":"将"}'])
  // The second request is answered first, with its id as text and its body as JSON text.
  socket.report('message', '{"id":"2","body":"{\\"errno\\":0}"}')
  // `body` wins over `data`. The reply after it has neither, so the whole message is the answer.
  socket.report('message', { id: 1, body: { errno: 1 }, data: { errno: 2 } })
  socket.report('message', { id: 3, errno: 3 })
  expect(await Promise.all(replies)).toEqual([{ errno: 1 }, { errno: 0 }, { id: 3, errno: 3 }])
})

it('delivers every push once', async () => {
  const { transport, connect } = setUp()
  const heard = vi.fn()
  transport.onEvent(heard)
  const socket = await connect()
  socket.report('onKick', { errno: 0 })
  socket.report('message', { route: 'onMsg_check', body: 5 })
  socket.report('message', 'no json')
  expect(heard.mock.calls).toEqual([['onKick', { errno: 0 }], ['onMsg_check', 5]])
})

it('says why a request got no answer', async () => {
  const { transport, connect, clock, onIoDisconnect } = setUp()
  expect(await failure(transport.send('r', {}))).toBe('socket not connected')
  const socket = await connect()
  // A route of 256 bytes doesn't fit the length byte; 255, sent next, is the longest that does.
  expect(await failure(transport.send('x'.repeat(256), {}))).toBe(`pinus route too long (256 > 255): ${'x'.repeat(60)}`)
  const late = failure(transport.send('x'.repeat(255), {}))
  await clock.advance(10_000)
  expect(await late).toBe(`request timeout: ${'x'.repeat(255)}`)
  const cut = [failure(transport.send('a', {})), failure(transport.send('b', {}))]
  socket.report('disconnect', 'transport close')
  expect(await Promise.all(cut)).toEqual(['socket closed', 'socket closed'])
  expect(onIoDisconnect).toHaveBeenCalledExactlyOnceWith('transport close')
  // No timer may be left behind by a request that was refused, timed out or cut off.
  expect(clock.pending).toBe(0)
})

it('hears nothing more of a socket that was replaced', async () => {
  const { transport, connect, sockets, onIoDisconnect } = setUp()
  const old = await connect()
  const asked = failure(transport.send('old', {}))
  // This opening is still undecided when the next line replaces it, hence its own error and three
  // sockets in all.
  const opening = failure(transport.connect({ host: 'h', port: 2 }))
  const now = await connect()
  expect([await asked, await opening, sockets.length]).toEqual(['socket closed', 'socket replaced by a new connect', 3])
  const answer = transport.send('new', {})
  old.report('disconnect', 'ping timeout')
  // Ids go on counting across sockets: 'old' had 1, so 'new' has 2.
  now.report('message', { id: 2, body: 1 })
  expect([await answer, onIoDisconnect.mock.calls]).toEqual([1, []])
})

it('tells a living connection from a silent one, and what time it is there', async () => {
  const { transport, connect, clock, serviceTime } = setUp()
  expect(await transport.probeTransport(3000)).toBe(false)
  const socket = await connect()
  const silent = transport.probeTransport(3000)
  await clock.advance(3000)
  const answered = transport.probeTransport(3000)
  // Asked when it was opened.
  const answer = socket.sent[0][1]
  // The question of the opening is answered 3000 ms later with a time 500 ahead. Half of the round
  // trip is 1500, so the service's clock is 500 + 1500 = 2000 ahead. This late answer also settles
  // the second probe.
  if (typeof answer === 'function') answer(clock.now() + 500)
  expect([await silent, await answered, serviceTime.now() - clock.now()]).toEqual([false, true, 2000])
})

it.each([
  ['localhost', '', 'http'],
  ['172.20.0.5', '', 'http'],
  ['172.32.0.5', '', 'https'],
  ['chess.example', '', 'https'],
  ['chess.example', 'http://chess.example:8787', 'http'],
  ['localhost', 'https://chess.example', 'https'],
])('reaches %s from the page "%s" by %s', (host, page, scheme) => {
  // 172.20 lies in the private range 172.16 to 172.31, 172.32 outside it. The last two rows show
  // the page's own scheme deciding.
  expect(lineOrigin({ host, port: 8787 }, { wsProtocol: '', native: false }, page)).toBe(`${scheme}://${host}:8787`)
})

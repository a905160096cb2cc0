/*
 * Opens the socket.io server and makes of each socket a `Connection`, through which the service
 * can push, close or drop. A "message" is read into a frame, waits for its turn in `Turns`, is
 * answered by the registry and goes back under the frame's id through the socket's `Outlet`.
 * `Intake` is told when a message has had its turn or was refused one.
 */
import type { Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import type { Clock } from '@/core/clock'
import { errnoBadRequest } from '@/core/protocol/errno'
import type { ResultRecord } from '@/core/protocol/result'
import { askerOf } from '../core/asker'
import type { Connection, Connections } from '../core/connections'
import { readBody, readFrame, type Frame } from './frame'
import type { Intake } from './intake'
import { Outlet } from './outlet'
import { boundPackets } from './packets'
import { refusal, tooMuch, type Registry } from './registry'
import { usersLongest, type Turns } from './turns'

const unreadable = refusal(errnoBadRequest, '参数错误')

interface SocketOptions {
  clock: Clock
  registry: Registry
  connections: Connections
  intake: Intake
  turns: Turns
  addressFor(host: string | undefined): string
  /** Swallows a push: a helper for end-to-end checks. */
  swallows(push: string): boolean
}

/** The game server: requests and their answers are "message" events, pushes have names of their own. */
export function openSocketServer(server: HttpServer, options: SocketOptions): Server {
  const io = new Server(server, {
    path: '/socket.io',
    cors: { origin: '*' },
    serveClient: false,
    maxHttpBufferSize: usersLongest,
    // Polling is for networks that let nothing else through.
    allowUpgrades: false,
    pingInterval: 15_000,
    pingTimeout: 10_000,
    connectTimeout: 10_000,
  })
  // Keyed by the underlying line, since packets are bounded there; a line without a connection
  // yet, or without a login, counts as uid 0. Weak, so a closed line needs no removal.
  const onLine = new WeakMap<object, Connection>()
  boundPackets(io, options.intake, (line) => onLine.get(line)?.login?.uid ?? 0)
  io.on('connection', (socket) => onLine.set(socket.conn, listen(socket, options)))
  return io
}

function listen(socket: Socket, { clock, registry, connections, intake, turns, addressFor, swallows }: SocketOptions): Connection {
  const { address: remote, headers } = socket.handshake
  const address = addressFor(headers.host)
  const asker = askerOf(remote, headers)
  const outlet = new Outlet(socket)
  const connection: Connection = {
    login: null,
    address,
    asker,
    send: (name, data, message = '') => {
      if (!swallows(name)) outlet.emit(name, { errno: 0, message, data })
    },
    // Flushes first, so that what the outlet still holds goes out before the end; `drop` doesn't
    // wait for that.
    close: () => {
      outlet.flush()
      socket.disconnect(true)
    },
    drop: () => socket.conn.close(true),
  }
  socket.on('disconnect', () => connections.leave(connection))
  socket.on('probe', (...args: unknown[]) => {
    const acknowledge = args.at(-1)
    if (typeof acknowledge === 'function') acknowledge(clock.now())
  })

  // The login is read when the turn comes, not on arrival, so a request sees what an earlier one
  // in the queue has changed about it.
  async function answer({ route, text }: Frame): Promise<ResultRecord> {
    const { login } = connection
    const body = readBody(text)
    return body ? registry.answer(route, { uid: login?.uid ?? 0, login, address, asker, connection, size: text.length }, body) : unreadable
  }

  socket.on('message', (text: unknown) => {
    const frame = readFrame(text)
    const reply = (body: ResultRecord): void => {
      outlet.emit('message', { id: frame?.id ?? 0, body })
      // All hear what a request has changed before anybody's next one is read.
      connections.outbox.flush()
    }
    // `answer` has parsed the text by the time it hands back its promise, so `intake.end` needn't
    // wait for a slow handler.
    const run = async (): Promise<void> => {
      const answered = frame ? answer(frame) : unreadable
      intake.end(socket.conn)
      reply(await answered)
    }
    // A visitor has no uid, so the connection itself stands for his account: two visitors behind
    // one address queue separately.
    if (turns.take({ address: asker, account: connection.login?.uid ?? connection }, { run, size: frame?.text.length ?? 0 })) return
    reply(tooMuch)
    // `run` is never called after a refusal, so the intake must be told here as well.
    intake.end(socket.conn)
  })
  return connection
}

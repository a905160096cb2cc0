import type { Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import { errnoBadRequest } from '@/core/protocol/errno'
import type { Connection, Connections } from '../core/connections'
import { readFrame } from './frame'
import { refusal, type Registry } from './registry'
import { isTangled } from './tangle'

const megabyte = 1024 * 1024
/** Chat and feedback send pictures as data URLs; who hasn't entered has nothing long to say. */
const longestBody = { visitor: 64 * 1024, user: 20 * megabyte }

interface SocketOptions {
  registry: Registry
  connections: Connections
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
    maxHttpBufferSize: longestBody.user,
    pingInterval: 15_000,
    pingTimeout: 10_000,
    connectTimeout: 10_000,
  })
  io.engine.on('connection', (line: EngineLine) => line.on('packet', refuseTangled))
  io.on('connection', (socket) => listen(socket, options))
  return io
}

interface EngineLine {
  on(event: 'packet', listener: (packet: { data?: unknown }) => void): void
}

/** Comes before the library takes the packet apart, and leaves an empty "message" in its place, which is refused. */
function refuseTangled(packet: { data?: unknown }): void {
  if (typeof packet.data === 'string' && isTangled(packet.data, '[{,')) packet.data = '2["message",""]'
}

function listen(socket: Socket, { registry, connections, addressFor, swallows }: SocketOptions): void {
  const connection: Connection = {
    login: null,
    send: (name, data, message = '') => {
      if (!swallows(name)) socket.emit(name, { errno: 0, message, data })
    },
    close: () => socket.disconnect(true),
    drop: () => socket.conn.close(true),
  }
  const address = addressFor(socket.handshake.headers.host)
  socket.on('disconnect', () => connections.leave(connection))
  socket.on('probe', (...args: unknown[]) => {
    const acknowledge = args.at(-1)
    if (typeof acknowledge === 'function') acknowledge()
  })
  socket.on('message', async (text: unknown) => {
    const { login } = connection
    const frame = readFrame(text, login ? longestBody.user : longestBody.visitor)
    const body = frame?.body
      ? await registry.answer(frame.route, { uid: login?.uid ?? 0, login, address, connection }, frame.body)
      : refusal(errnoBadRequest, '参数错误')
    socket.emit('message', { id: frame?.id ?? 0, body })
    // All hear what a request has changed before anybody's next one is read.
    connections.outbox.flush()
  })
}

import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Server } from 'socket.io'
import { askerOf } from '../core/asker'
import type { Intake, Sender } from './intake'
import { mostUnread } from './outlet'
import { isTangled } from './tangle'
import { visitorsLongest } from './turns'

/** Frames without a packet are shorter. */
const leastCounted = 1024

/** A line to an app, below Socket.IO. */
interface Line {
  readonly id: string
  readonly request: IncomingMessage
  readonly transport: Transport
  on(event: 'packet' | 'packetCreate', listener: (packet: { data?: unknown }) => void): void
  on(event: 'close' | 'drain', listener: () => void): void
  close(discard: boolean): void
}

interface Transport {
  readonly name: string
  /** Of a line by WebSocket. */
  readonly socket?: Flow
}

/** What can be read later. */
interface Flow {
  pause(): void
  resume(): void
}

/**
 * Bounds what lines bring and leave: the library keeps all that has come of a packet, and knows one limit for visitors and users.
 * `uidOf` tells who has entered on a line, 0 for nobody.
 */
export function boundPackets({ engine }: Server, intake: Intake, uidOf: (line: object) => number): void {
  const lines = new Map<string, Line>()

  function senderOn(line: Line, flow: Flow | undefined): Sender {
    const { socket, headers } = line.request
    return {
      address: askerOf(socket.remoteAddress, headers), account: uidOf(line) || line,
      pause: () => flow?.pause(), resume: () => flow?.resume(), cut: () => line.close(true),
    }
  }

  engine.use((request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const sid = new URL(request.url ?? '', 'http://service').searchParams.get('sid') ?? ''
    const line = request.method === 'POST' ? lines.get(sid) : undefined
    const isShort = Number(request.headers['content-length'] ?? Infinity) <= visitorsLongest
    if (!line || isShort) return next()
    if (!uidOf(line) || intake.has(line)) {
      response.writeHead(413).end()
      line.close(true)
      return
    }
    next()
    // The library has to listen first.
    setImmediate(() => {
      const sender = senderOn(line, request)
      let size = 0
      request.on('data', (chunk: Buffer) => intake.grow(request, (size += chunk.length), sender))
      request.on('close', () => intake.end(request))
    })
  })

  engine.on('connection', (line: Line) => {
    lines.set(line.id, line)
    const { socket } = line.request
    line.on('close', () => {
      lines.delete(line.id)
      socket.off('data', count)
      intake.end(line)
    })
    let read = socket.bytesRead
    line.on('packet', (packet) => {
      read = socket.bytesRead
      if (isUnwanted(packet.data)) packet.data = '2["message",""]'
      const size = String(packet.data ?? '').length
      if (size > visitorsLongest || intake.has(line)) intake.complete(line, size, senderOn(line, line.transport.socket))
    })
    let unread = 0
    line.on('packetCreate', ({ data }) => {
      if (unread > mostUnread) line.close(true)
      unread += String(data ?? '').length
    })
    line.on('drain', () => {
      unread = 0
    })
    const count = (): void => {
      const size = socket.bytesRead - read
      if (size > visitorsLongest && !uidOf(line)) line.close(true)
      else if (size > leastCounted) intake.grow(line, size, senderOn(line, line.transport.socket))
    }
    if (line.transport.name === 'websocket') socket.on('data', count)
  })
}

/** The app sends no binary data: those packets begin with 5 and 6. An empty "message" in its place is refused. */
function isUnwanted(data: unknown): boolean {
  if (data === undefined) return false
  if (typeof data !== 'string' || /^[56]/.test(data) || isTangled(data, '[{,')) return true
  // What nobody answers would never make room for the next.
  return data.length > visitorsLongest && !data.startsWith('2["message",')
}

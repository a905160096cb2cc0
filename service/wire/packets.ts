import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Server } from 'socket.io'
import { isTangled } from './tangle'

const megabyte = 1024 * 1024
/** A feedback brings three pictures of 4 MB as data URLs; who hasn't entered has nothing long to say. */
export const longestPacket = { visitor: 64 * 1024, user: 17 * megabyte }

/** A line to an app, below Socket.IO. */
interface Line {
  readonly id: string
  readonly request: IncomingMessage
  readonly transport: { readonly name: string }
  on(event: 'packet', listener: (packet: { data?: unknown }) => void): void
  on(event: 'close', listener: () => void): void
  close(discard: boolean): void
}

/**
 * Turns away what nobody would send, before it fills the memory: the library keeps what it has of a packet, and knows one
 * bound for visitors and users. `uidOf` tells who has entered on a line, 0 for nobody.
 */
export function boundPackets({ engine }: Server, uidOf: (line: object) => number): void {
  const lines = new Map<string, Line>()
  /** The bytes of long packets that haven't arrived as a whole. */
  const unfinished = new Map<Line, number>()

  /** An account has one bound for all its lines. */
  function mayHold(line: Line, bytes: number): boolean {
    if (bytes <= longestPacket.visitor) return true
    const uid = uidOf(line)
    unfinished.set(line, bytes)
    const all = [...unfinished].reduce((sum, [other, size]) => (uidOf(other) === uid ? sum + size : sum), 0)
    return uid > 0 && all <= longestPacket.user
  }

  engine.use((request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const sid = new URL(request.url ?? '', 'http://service').searchParams.get('sid') ?? ''
    const line = request.method === 'POST' ? lines.get(sid) : undefined
    if (!line || mayHold(line, Number(request.headers['content-length'] ?? Infinity))) return next()
    response.writeHead(413).end()
    line.close(true)
  })

  engine.on('connection', (line: Line) => {
    lines.set(line.id, line)
    line.on('close', () => {
      lines.delete(line.id)
      unfinished.delete(line)
    })
    const { socket } = line.request
    let read = socket.bytesRead
    line.on('packet', (packet) => {
      read = socket.bytesRead
      unfinished.delete(line)
      if (isUnwanted(packet.data)) packet.data = '2["message",""]'
    })
    if (line.transport.name !== 'websocket') return
    socket.on('data', () => {
      if (!mayHold(line, socket.bytesRead - read)) line.close(true)
    })
  })
}

/** The app sends no binary data: those packets begin with 5 and 6. An empty "message" in its place is refused. */
function isUnwanted(data: unknown): boolean {
  return data !== undefined && (typeof data !== 'string' || /^[56]/.test(data) || isTangled(data, '[{,'))
}

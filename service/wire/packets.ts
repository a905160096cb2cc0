import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Server } from 'socket.io'
import type { Intake } from './intake'
import { isTangled } from './tangle'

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
 * Cuts lines that send more than they may: the library keeps what it has of a packet, and knows one bound for visitors and
 * users. `uidOf` tells who has entered on a line, 0 for nobody.
 */
export function boundPackets({ engine }: Server, intake: Intake, uidOf: (line: object) => number): void {
  const lines = new Map<string, Line>()

  engine.use((request: IncomingMessage, response: ServerResponse, next: () => void) => {
    const sid = new URL(request.url ?? '', 'http://service').searchParams.get('sid') ?? ''
    const line = request.method === 'POST' ? lines.get(sid) : undefined
    if (!line || intake.allows(line, uidOf(line), Number(request.headers['content-length'] ?? Infinity))) return next()
    response.writeHead(413).end()
    line.close(true)
  })

  engine.on('connection', (line: Line) => {
    lines.set(line.id, line)
    line.on('close', () => {
      lines.delete(line.id)
      intake.end(line)
    })
    const { socket } = line.request
    let read = socket.bytesRead
    line.on('packet', (packet) => {
      read = socket.bytesRead
      intake.end(line)
      if (isUnwanted(packet.data)) packet.data = '2["message",""]'
    })
    if (line.transport.name !== 'websocket') return
    socket.on('data', () => {
      if (!intake.allows(line, uidOf(line), socket.bytesRead - read)) line.close(true)
    })
  })
}

/** The app sends no binary data: those packets begin with 5 and 6. An empty "message" in its place is refused. */
function isUnwanted(data: unknown): boolean {
  return data !== undefined && (typeof data !== 'string' || /^[56]/.test(data) || isTangled(data, '[{,'))
}

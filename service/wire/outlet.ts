import type { Socket } from 'socket.io'

/** When so much waits, the app doesn't read. */
export const mostUnread = 4 * 1024 * 1024

/** The whole of a text as one WebSocket frame. */
function frameOf(text: string): Buffer {
  const size = Buffer.byteLength(text)
  const start = size < 126 ? 2 : size < 65_536 ? 4 : 10
  const frame = Buffer.allocUnsafe(start + size)
  frame[0] = 0x81
  if (start === 2) frame[1] = size
  else if (start === 4) frame.writeUInt16BE(size, 2)
  else frame.writeBigUInt64BE(BigInt(size), 2)
  if (start > 2) frame[1] = start === 4 ? 126 : 127
  frame.write(text, start)
  return frame
}

/**
 * Events that leave on one line. What it gets at a time, an answer and the pushes that follow from it, leaves in one write.
 * The library's own way costs as much as all else that a move needs, and what it has sent fills the memory for seconds.
 */
export class Outlet {
  private readonly socket: Socket
  private readonly waiting: Buffer[] = []

  constructor(socket: Socket) {
    this.socket = socket
  }

  emit(name: string, body: object): void {
    if (this.socket.conn.transport.name !== 'websocket') {
      this.socket.emit(name, body)
      return
    }
    // As Socket.IO writes an event.
    this.waiting.push(frameOf(`42${JSON.stringify([name, body])}`))
    if (this.waiting.length === 1) queueMicrotask(() => this.flush())
  }

  /** Also before the line is closed. */
  flush(): void {
    const { conn } = this.socket
    const stream = conn.request.socket
    const frames = this.waiting.splice(0)
    if (frames.length === 0 || conn.readyState !== 'open' || !stream.writable) return
    stream.write(frames.length === 1 ? frames[0]! : Buffer.concat(frames))
    if (stream.writableLength > mostUnread) conn.close(true)
  }
}

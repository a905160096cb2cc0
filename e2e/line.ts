import { createServer, connect, type AddressInfo, type Socket } from 'node:net'

export interface Line {
  address: string
  /** So many bytes go in a second; 0 cuts it. */
  carry(speed: number): void
}

/** A line to a service that a test can slow down, and cut in the middle of a word. */
export async function openLine(service: string): Promise<Line> {
  const open = new Set<Socket>()
  let speed = Infinity
  const server = createServer((near) => {
    if (speed === 0) return void near.destroy()
    const far = connect(Number(new URL(service).port), '127.0.0.1')
    for (const [socket, other] of [[near, far], [far, near]] as const) {
      open.add(socket)
      socket.on('error', () => other.destroy())
      socket.on('close', () => {
        open.delete(socket)
        other.destroy()
      })
    }
    near.pipe(far)
    far.on('data', (bytes) => {
      near.write(bytes)
      if (speed === Infinity) return
      far.pause()
      setTimeout(() => far.resume(), (1000 * bytes.length) / speed)
    })
  })
  await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve))
  server.unref()
  const { port } = server.address() as AddressInfo
  return {
    address: `http://127.0.0.1:${port}`,
    carry(next) {
      speed = next
      if (next === 0) for (const socket of open) socket.destroy()
    },
  }
}

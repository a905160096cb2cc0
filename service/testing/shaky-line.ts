import { connect, createServer, type AddressInfo, type Socket } from 'node:net'

/** A way to the service that can be cut for as long as one likes. */
export interface ShakyLine {
  /** "host:port". */
  address: string
  /** Cuts what is open, and lets nothing through until it is up again. */
  set(up: boolean): void
  close(): void
}

export async function openShakyLine(port: number): Promise<ShakyLine> {
  let isUp = true
  const open = new Set<Socket>()
  const server = createServer((near) => {
    if (!isUp) {
      near.destroy()
      return
    }
    const far = connect(port, '127.0.0.1')
    for (const [one, other] of [[near, far], [far, near]] as const) {
      open.add(one)
      one.pipe(other)
      one.on('error', () => other.destroy())
      one.on('close', () => {
        open.delete(one)
        other.destroy()
      })
    }
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const cut = () => {
    for (const socket of open) socket.destroy()
  }
  return {
    address: `127.0.0.1:${(server.address() as AddressInfo).port}`,
    set(up) {
      isUp = up
      if (!up) cut()
    },
    close() {
      cut()
      server.close()
    },
  }
}

import type { ClientSocket, OpenSocket } from './socket-transport'

/**
 * The connection manager does all reconnecting. The code of sockets comes with the first one, so that no page waits for
 * it; what is asked of the socket before happens then.
 */
export const openSocket: OpenSocket = (origin, options) => {
  let socket: ClientSocket | null = null
  let isClosed = false
  const asked: ((socket: ClientSocket) => unknown)[] = []
  const failures: ((error: unknown) => void)[] = []
  const ask = (what: (socket: ClientSocket) => unknown) => void (socket ? what(socket) : asked.push(what))

  import('socket.io-client').then(({ io }) => {
    if (isClosed) return
    socket = io(origin, { ...options, forceNew: true, reconnection: false, tryAllTransports: true })
    for (const what of asked) what(socket)
  }, (error: unknown) => {
    for (const fail of failures) fail(error)
  })

  return {
    get connected() {
      return socket?.connected === true
    },
    get id() {
      return socket?.id
    },
    on(name, handler) {
      if (name === 'connect_error') failures.push(handler)
      ask((open) => open.on(name, handler))
    },
    onAny: (handler) => ask((open) => open.onAny(handler)),
    emit: (name, ...args) => ask((open) => open.emit(name, ...args)),
    disconnect() {
      isClosed = true
      socket?.disconnect()
    },
  }
}

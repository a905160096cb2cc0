/*
 * Keeps one Socket.IO socket at a time and matches its messages to waiting requests by id.
 * `connect` drops the former socket, opens a new one and settles when that one connects or fails.
 * `send` files an entry under a fresh id, which a reply, the timeout or the loss of the connection
 * takes out again; a message that fits no entry but has a name goes to the push handler. Probes
 * share the question for the service's time, so each answer both sets the clock and proves the
 * connection alive.
 */
import type { Clock } from '@/core/clock'
import { isPlainObject, matchPendingId, parseJsonText, type PlainObject } from '@/core/json'
import { lineOrigin, type OriginOptions } from './line-origin'
import { requestFrame } from './request-frame'
import type { Line } from './server-lines'
import type { ServiceTime } from './service-time'

/** What is used of a Socket.IO client socket. */
export interface ClientSocket {
  readonly connected: boolean
  readonly id?: string | undefined
  on(name: string, handler: (...args: unknown[]) => void): unknown
  onAny(handler: (name: string, ...args: unknown[]) => void): unknown
  emit(name: string, ...args: unknown[]): unknown
  disconnect(): unknown
}

/** Opens a socket that shares nothing with earlier ones and never reconnects by itself. */
export type OpenSocket = (origin: string, options: { path: string; transports: string[]; timeout: number }) => ClientSocket

interface SocketTransportOptions extends OriginOptions {
  clock: Clock
  serviceTime: ServiceTime
  open: OpenSocket
  socketPath: string
  ioTransports: string[]
  /**
   * A key of `sendModes`; with an unknown one the route itself becomes the event's name.
   */
  ioSendMode: string
  /** How long a request may wait for its reply. */
  timeoutMs: number
  ioConnectTimeoutMs: number
  /** The connection was lost; not called for one that the app closed itself. */
  onIoDisconnect(reason: string): void
}

type PushHandler = (name: string, payload: unknown) => void

interface Pending {
  resolve(reply: unknown): void
  reject(error: Error): void
}

/** One connection to a game server: requests with their replies, and pushes. */
export class SocketTransport {
  private readonly options: SocketTransportOptions
  private socket: ClientSocket | null = null
  private onPush: PushHandler | null = null
  /**
   * Set while an opening is undecided, which is how a failed opening is told from a lost
   * connection.
   */
  private failOpen: ((error: Error) => void) | null = null
  private readonly pending = new Map<number, Pending>()
  private readonly probes = new Set<() => void>()
  /**
   * Not reset by a new connection, so that an id isn't used twice.
   */
  private nextId = 1

  constructor(options: SocketTransportOptions) {
    this.options = options
  }

  connect(line: Line): Promise<void> {
    this.drop('socket replaced by a new connect')
    const { open, socketPath, ioTransports, ioConnectTimeoutMs, native } = this.options
    const socket = open(lineOrigin(line, this.options), {
      path: socketPath,
      transports: native && ioTransports.includes('websocket') ? ['websocket'] : ioTransports,
      timeout: ioConnectTimeoutMs,
    })
    // Must be set before `listen`, whose handlers do nothing for a socket that isn't the current
    // one.
    this.socket = socket
    return new Promise((resolve, reject) => {
      this.failOpen = reject
      this.listen(socket, resolve)
    })
  }

  /** Whatever a replaced socket still reports is none of the app's business: it would hit its successor. */
  private listen(socket: ClientSocket, opened: () => void): void {
    const whileCurrent =
      <Args extends unknown[]>(handler: (...args: Args) => void) =>
      (...args: Args) => {
        if (this.socket === socket) handler(...args)
      }
    socket.on('connect', whileCurrent(() => {
      this.failOpen = null
      // Before anything that the service says: its news tells when it was true.
      this.askTime(socket)
      opened()
    }))
    socket.on('connect_error', whileCurrent((error) => {
      this.failOpen?.(error instanceof Error ? error : new Error('socket.io connect failed'))
    }))
    socket.on('disconnect', whileCurrent((reason) => {
      // Lost before it ever connected: the caller of `connect` hears of it, and `onIoDisconnect`
      // stays silent.
      if (this.failOpen) return this.failOpen(new Error(`socket disconnected: ${String(reason)}`))
      this.options.onIoDisconnect(String(reason))
      this.rejectPending()
    }))
    socket.on('message', whileCurrent((message) => this.read(message)))
    socket.onAny(whileCurrent((name, ...args) => {
      // 'message' has its own handler above. A single argument is passed on bare, several as an
      // array.
      if (name !== 'message') this.onPush?.(name, args.length > 1 ? args : args[0])
    }))
  }

  /** Answers the reply as it came. */
  send(route: string, body: unknown): Promise<unknown> {
    const { socket } = this
    if (!socket?.connected) return Promise.reject(new Error('socket not connected'))
    const { clock, timeoutMs, ioSendMode } = this.options
    const id = this.nextId++
    return new Promise((resolve, reject) => {
      const send = sendModes[ioSendMode] ?? sendByRoute
      // Comes before the timer and the entry: if framing throws, for a route that is too long, the
      // promise rejects and leaves nothing to clean up.
      send(socket, { id, route, body }, (reply) => this.take(id)?.resolve(reply))
      const cancel = clock.after(timeoutMs, () => this.take(id)?.reject(new Error(`request timeout: ${route}`)))
      this.pending.set(id, {
        // Either outcome stops the timer, so an answered request can't time out later.
        resolve: (reply) => (cancel(), resolve(reply)),
        reject: (error) => (cancel(), reject(error)),
      })
    })
  }

  onEvent(handler: PushHandler): void {
    this.onPush = handler
  }

  /** Whether the other side still answers, be it to an earlier probe. */
  probeTransport(ms: number): Promise<boolean> {
    const { socket } = this
    if (!socket?.connected) return Promise.resolve(false)
    return new Promise((resolve) => {
      // Ends by the answer or by the timer, whichever is first, and removes the traces of both.
      const end = (alive: boolean) => {
        cancel()
        this.probes.delete(answered)
        resolve(alive)
      }
      const answered = () => end(true)
      const cancel = this.options.clock.after(ms, () => end(false))
      this.probes.add(answered)
      // Asked last, when the probe is already waiting in the set for the answer.
      this.askTime(socket)
    })
  }

  private askTime(socket: ClientSocket): void {
    const { clock, serviceTime } = this.options
    const askedAt = clock.now()
    socket.emit('probe', (told: unknown) => {
      // The answer of a replaced socket would vouch for its successor.
      if (this.socket !== socket) return
      serviceTime.learn(askedAt, told)
      // One answer settles all waiting probes. The loop runs over a copy because each of them
      // removes itself from the set.
      for (const answered of [...this.probes]) answered()
    })
  }

  getSocketId(): string {
    return this.socket?.connected ? (this.socket.id ?? '') : ''
  }

  disconnect(): void {
    this.drop('socket closed by client')
  }

  private drop(reason: string): void {
    const { socket, failOpen } = this
    // The fields are cleared before the socket is closed: its 'disconnect' event then finds it no
    // longer current, and the app isn't told of a loss it caused itself. `reason` goes to an
    // undecided opening, while waiting requests fail with 'socket closed'.
    this.socket = null
    this.failOpen = null
    failOpen?.(new Error(reason))
    this.rejectPending()
    socket?.disconnect()
  }

  private rejectPending(): void {
    for (const id of [...this.pending.keys()]) this.take(id)?.reject(new Error('socket closed'))
  }

  private take(id: number): Pending | undefined {
    // Looks up and removes in one step, so of reply, timeout and closing only the first finds the
    // entry.
    const entry = this.pending.get(id)
    this.pending.delete(id)
    return entry
  }

  /** A message carries a reply, or a push with its name inside. */
  private read(value: unknown): void {
    const message = parseJsonText(value)
    if (!isPlainObject(message)) return
    const id = matchPendingId(this.pending, message.id)
    // A reply's content may itself be JSON text and is parsed once more; that of a push is passed
    // on as it is.
    if (id !== null) return this.take(id)?.resolve(parseJsonText(content(message)))
    const name = message.route || message.event || message.pushRoute
    if (name) this.onPush?.(String(name), content(message))
  }
}

function content(message: PlainObject): unknown {
  // Skips only null and undefined, so a body of 0, false or "" still counts. Without any of the
  // three, as in { id: 3, errno: 3 }, the message itself is the content.
  return message.body ?? message.data ?? message.msg ?? message
}

interface OutgoingRequest {
  id: number
  route: string
  body: unknown
}

type Send = (socket: ClientSocket, request: OutgoingRequest, answered: (reply: unknown) => void) => void

/** Where the acknowledgement isn't used, the reply comes as a message with the request's id. */
const sendModes: Record<string, Send> = {
  pinusBinarySend: (socket, { id, route, body }) => socket.emit('message', requestFrame(id, route, body)),
  sendMessageEmit: (socket, { id, route, body }, answered) => socket.emit('sendMessage', { route, data: body, id }, answered),
  pomeloMessageEmit: (socket, { id, route, body }) => socket.emit('message', { id, route, body }),
  pomeloMessageMsgEmit: (socket, { id, route, body }) => socket.emit('message', { id, route, msg: body }),
}

/**
 * The reply comes by the acknowledgement alone, as no id is sent along.
 */
const sendByRoute: Send = (socket, { route, body }, answered) => socket.emit(route, body, answered)

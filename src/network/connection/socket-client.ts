/*
 * Puts typed subscriptions and an up-or-down report on top of a transport adapter. Pushes enter
 * through the one handler that the constructor gives the adapter and leave through an emitter,
 * while requests, probes and the socket id pass straight through. The owner learns of changes by
 * the callback, which `connect`, `disconnect` and `markDisconnected` call.
 */
import { EventEmitter, type Handler } from '@/core/event-emitter'
import type { ResultRecord } from '@/core/protocol/result'
import type { PushName, Pushes } from '@/core/protocol/socket-ops'
import type { Line } from './server-lines'
import type { SocketTransport } from './socket-transport'

export type SocketAdapter = Pick<
  SocketTransport,
  'connect' | 'send' | 'onEvent' | 'probeTransport' | 'getSocketId' | 'disconnect'
>

/** Pushes as they arrive. */
export type PushEvents = { [N in PushName]: ResultRecord<Pushes[N]> }

/** The connection as the app sees it: its subscriptions outlive every socket. */
export class SocketClient {
  private readonly adapter: SocketAdapter
  private readonly onConnectionChange: (connected: boolean) => void
  private readonly events = new EventEmitter<PushEvents>()

  constructor(adapter: SocketAdapter, options: { onConnectionChange(connected: boolean): void }) {
    this.adapter = adapter
    this.onConnectionChange = options.onConnectionChange
    // The wire knows no types; the service pushes by the same table.
    adapter.onEvent((name, payload) => this.events.emit(name as PushName, payload as PushEvents[PushName]))
  }

  async connect(line: Line): Promise<void> {
    await this.adapter.connect(line)
    // Reached only once the adapter has opened the line: a failed opening rejects and reports
    // nothing.
    this.onConnectionChange(true)
  }

  /** Answers the reply as it came. */
  send(route: string, body: unknown): Promise<unknown> {
    return this.adapter.send(route, body)
  }

  getSocketId(): string {
    return this.adapter.getSocketId()
  }

  probe(ms: number): Promise<boolean> {
    return this.adapter.probeTransport(ms)
  }

  on<N extends PushName>(name: N, handler: Handler<PushEvents[N]>): () => void {
    return this.events.on(name, handler)
  }

  off<N extends PushName>(name: N, handler: Handler<PushEvents[N]>): void {
    this.events.off(name, handler)
  }

  disconnect(): void {
    // The transport doesn't report a closing that the app asked for, so it is told here, before
    // the socket goes.
    this.markDisconnected()
    this.adapter.disconnect()
  }

  markDisconnected(): void {
    this.onConnectionChange(false)
  }
}

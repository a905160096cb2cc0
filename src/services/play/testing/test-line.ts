import type { Clock } from '@/core/clock'
import { EventEmitter } from '@/core/event-emitter'
import type { ResultRecord } from '@/core/protocol/result'
import type { PushName, Route } from '@/core/protocol/socket-ops'
import { createRoomService } from '@/network/room-service'
import type { SendMessage } from '@/network/send-message'
import type { PushEvents, SocketClient } from '@/network/socket-client'

const requestLimitMs = 10_000

/** A phone's line to a game server in the same process. What it carries takes its time, may come twice, or get lost. */
export class TestLine {
  /** One way. */
  delay = 20
  /** How many copies of a request, of its answer ("answer " and the route) or of a push arrive. */
  copies: (what: string) => number = () => 1
  readonly asked: Route[] = []
  readonly client: Pick<SocketClient, 'on'>
  readonly rooms
  readonly sendMessage: SendMessage
  private readonly clock: Clock
  private readonly events = new EventEmitter<PushEvents>()

  constructor(clock: Clock, answer: (route: Route, body: object) => ResultRecord) {
    this.clock = clock
    this.client = this.events
    const send = (route: Route, body: object = {}) =>
      new Promise<ResultRecord>((resolve, reject) => {
        this.asked.push(route)
        clock.after(requestLimitMs, () => reject(new Error(`request timeout: ${route}`)))
        this.carry(route, () => {
          const reply = answer(route, structuredClone(body))
          this.carry(`answer ${route}`, () => resolve(structuredClone(reply)))
        })
      })
    // The wire knows no types.
    this.sendMessage = send as SendMessage
    this.rooms = createRoomService(this)
  }

  push<N extends PushName>(name: N, data: PushEvents[N]['data'], message = ''): void {
    const push = structuredClone({ errno: 0, message, data })
    // Typed by the same table.
    this.carry(name, () => this.events.emit(name, push as PushEvents[N]))
  }

  private carry(what: string, arrive: () => void): void {
    for (let copy = this.copies(what); copy > 0; copy--) this.clock.after(this.delay * copy, arrive)
  }
}

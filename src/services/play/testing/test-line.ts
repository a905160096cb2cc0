import type { Clock } from '@/core/clock'
import { EventEmitter } from '@/core/event-emitter'
import type { ResultRecord } from '@/core/protocol/result'
import type { PushName, Route } from '@/core/protocol/socket-ops'
import type { SendMessage } from '@/network/connection/send-message'
import type { PushEvents } from '@/network/connection/socket-client'

const requestLimitMs = 10_000

/** A phone's line to a game server in the same process. What it carries takes its time, may come twice, or get lost. */
export class TestLine {
  /** One way. */
  delay = 20
  /** How many copies of a request, of its answer ("answer " and the route) or of a push arrive. */
  copies: (what: string) => number = () => 1
  /** Answers in the server's place; null leaves it to him. */
  override: (route: Route) => ResultRecord | null = () => null
  isCut = false
  readonly asked: Route[] = []
  readonly pushes = new EventEmitter<PushEvents>()
  readonly sendMessage: SendMessage
  private readonly clock: Clock

  constructor(clock: Clock, answer: (route: Route, body: object) => Promise<ResultRecord>) {
    this.clock = clock
    const send = (route: Route, body: object = {}) =>
      new Promise<ResultRecord>((resolve, reject) => {
        if (this.isCut) return reject(new Error('socket not connected'))
        this.asked.push(route)
        clock.after(requestLimitMs, () => reject(new Error(`request timeout: ${route}`)))
        this.carry(route, async () => {
          const reply = this.override(route) ?? (await answer(route, structuredClone(body)))
          this.carry(`answer ${route}`, () => resolve(structuredClone(reply)))
        })
      })
    // The wire knows no types.
    this.sendMessage = send as SendMessage
  }

  push(name: PushName, data: unknown, message = ''): void {
    const push = structuredClone({ errno: 0, message, data })
    this.carry(name, () => this.pushes.emit(name, push as PushEvents[PushName]))
  }

  private carry(what: string, arrive: () => void): void {
    for (let copy = this.isCut ? 0 : this.copies(what); copy > 0; copy--) {
      this.clock.after(this.delay * copy, () => {
        if (!this.isCut) arrive()
      })
    }
  }
}

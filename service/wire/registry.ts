import { systemClock, type Clock } from '@/core/clock'
import { apiNames, type ApiName, type ApiOps } from '@/core/protocol/api-ops'
import { errnoBusy, errnoFailed, errnoNotBuilt, errnoNotFound } from '@/core/protocol/errno'
import { listEnd } from '@/core/protocol/list-ends'
import type { ResultRecord } from '@/core/protocol/result'
import { routes, type Route, type SocketOps } from '@/core/protocol/socket-ops'
import type { Connection, Connections } from '../core/connections'
import { atomically } from '../core/core'
import type { Disk } from '../core/disk'
import type { Login } from '../core/login'
import { loginNeeded, Refusal } from '../core/refusal'
import type { Store } from '../core/store'
import { Tally } from '../core/tally'
import type { Body } from './frame'
import type { Asked } from './input'

type OpName = Route | ApiName

/** Who asks, as the service knows it. No field of a body ever tells it. */
export interface Call {
  /** 0 for a visitor. */
  uid: number
  login: Login | null
  /** The service's address as the asking app reaches it. */
  address: string
  /** Tells visitors apart. */
  asker?: string
  /** How long the request is. */
  size?: number
  /** The phone's system, as its app says: "ios", "android". */
  system?: string
  /** The socket that the request came on; none for a business call. */
  connection?: Connection
}

type Handler<Req, Res> = {
  /** "any" serves visitors too. */
  who: 'any' | 'user'
  /** How often one asker may come in an hour, for what leaves something behind: so often that an honest app never notices. */
  mostAnHour?: number
  /** It keeps what somebody has made, which counts for his share of the disk. All others keep only what they have to. */
  fills?(body: Asked<Req>): boolean
} & (Runs<Req, Res> | Waits<Req, Res>)

interface Runs<Req, Res> {
  /** Answers the `data` of the record, or `say` or `raw`; throws `refuse`, which takes back all that it has written. */
  run(call: Call, body: Asked<Req>): Answer<Res>
}

interface Waits<Req, Res> {
  /** The same for what needs an engine or another service. What it writes is kept at once, or together by `store.transaction`. */
  wait(call: Call, body: Asked<Req>): Promise<Answer<Res>>
}

type Answer<Res> = Res | Said<Res> | Raw

export type SocketHandlers = { [R in Route]?: Handler<SocketOps[R]['req'], SocketOps[R]['res']> }
export type ApiHandlers = { [N in ApiName]?: Handler<ApiOps[N]['req'], ApiOps[N]['res']> }

/** These two check names and answers where a capability lists its operations. */
export const socketOps = (handlers: SocketHandlers): SocketHandlers => handlers
export const apiOps = (handlers: ApiHandlers): ApiHandlers => handlers

class Said<Res> {
  readonly text: string
  readonly data: Res

  constructor(text: string, data: Res) {
    this.text = text
    this.data = data
  }
}

class Raw {
  readonly fields: object

  constructor(fields: object) {
    this.fields = fields
  }
}

/** A success with a message; most answers have none, because many pages show it in place of their own text. */
export function say<Res>(text: string, data: Res): Said<Res> {
  return new Said(text, data)
}

/** For the few answers with fields beside errno, message and data, or a message that is no text. */
export function raw(fields: object): Raw {
  return new Raw(fields)
}

export function refusal(errno: number, message: string, data: unknown = null): ResultRecord {
  return { errno, message, data }
}

/** For whoever asks for more than an honest app would. */
export const tooMuch = refusal(errnoBusy, '请求过于频繁，请稍后再试')

const hour = 3_600_000

const operations = Object.entries(apiNames).flatMap(([controller, ops]) => ops.map((op) => `${controller}/${op}`))
const known: ReadonlySet<string> = new Set([...routes, ...operations])

function isKnown(name: string): name is OpName {
  return known.has(name)
}

/** May answer in an operation's place, or hold it up: the helpers for end-to-end checks. */
type Interceptor = (name: string, call: Call, body: Body) => Promise<ResultRecord | null>

/** Every request of an app ends here, whatever way it came. */
export class Registry {
  private readonly handlers = new Map<string, Handler<unknown, unknown>>()
  private readonly store: Store
  private readonly connections: Connections
  private readonly disk: Pick<Disk, 'claim'> | null
  private readonly tally: Tally
  interceptor: Interceptor | null = null

  constructor(store: Store, connections: Connections, clock: Clock = systemClock, disk: Pick<Disk, 'claim'> | null = null) {
    this.store = store
    this.connections = connections
    this.disk = disk
    this.tally = new Tally(clock, hour)
  }

  add(handlers: SocketHandlers | ApiHandlers): void {
    for (const [name, handler] of Object.entries(handlers)) {
      if (this.handlers.has(name)) throw new Error(`${name} has two handlers`)
      this.handlers.set(name, handler)
    }
  }

  missing(): string[] {
    return [...known].filter((name) => !this.handlers.has(name))
  }

  async answer(name: string, call: Call, body: Body): Promise<ResultRecord> {
    if (!isKnown(name)) return refusal(errnoNotFound, '没有这个功能')
    try {
      const replaced = this.interceptor && (await this.interceptor(name, call, body))
      if (replaced) return replaced
      const handler = this.handlers.get(name)
      if (!handler) return refusal(errnoNotBuilt, '该功能暂未开放')
      if (handler.who === 'user' && !call.uid) throw loginNeeded()
      if (handler.mostAnHour && !this.tally.take(`${name} ${call.uid || call.asker}`, handler.mostAnHour)) return tooMuch
      if (handler.fills?.(body)) this.disk?.claim({ address: call.asker ?? '', account: call.uid }, call.size ?? 0)
      const answer =
        'wait' in handler
          ? await handler.wait(call, body)
          : atomically({ store: this.store, connections: this.connections }, () => handler.run(call, body))
      return record(name, body, answer)
    } catch (error) {
      if (error instanceof Refusal) return refusal(error.errno, error.message, error.data)
      // The body may hold what must not be logged.
      console.error(`[${name}]`, error)
      return refusal(errnoFailed, '服务繁忙，请稍后重试')
    }
  }
}

function record(name: OpName, body: Body, answer: unknown): ResultRecord {
  if (answer instanceof Raw) return { errno: 0, message: '', data: null, ...answer.fields }
  if (answer instanceof Said) return { errno: 0, message: answer.text, data: answer.data }
  const isEmpty = Array.isArray(answer) && answer.length === 0
  return { errno: isEmpty ? listEnd(name, body) : 0, message: '', data: answer ?? null }
}

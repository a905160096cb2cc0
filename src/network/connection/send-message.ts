import type { Clock } from '@/core/clock'
import { isPlainObject } from '@/core/json'
import { joined } from '@/core/late'
import { errnoOk, sessionLostErrno, switchServerErrno } from '@/core/protocol/errno'
import { normalizeResult } from '@/core/protocol/normalize'
import type { ResultRecord } from '@/core/protocol/result'
import { routeEnter } from '@/core/protocol/routes'
import type { BaseFields, Route, SocketOps } from '@/core/protocol/socket-ops'
import { hasStoredLogin } from '@/utils/session'

interface SendMessageOptions {
  clock: Clock
  client: { send(route: string, body: unknown): Promise<unknown> }
  getTenant(): { uniacid: number; platform: string }
  getUid(): number | null
  /** Enters the session again: true entered, false lost for good, null undecided. */
  onUserSessionLost(): Promise<boolean | null>
  onUnrecoverableSessionLoss(): void
  /** The server sends this user to another line. */
  onSwitchServer(): void
}

export type SendMessage = <R extends Route>(
  route: R,
  /** The common fields are added unless it has its own. */
  body?: SocketOps[R]['req'],
  /** Asked before the request is repeated on a session that was entered again, or the user for a login. */
  shouldRetry?: () => boolean,
) => Promise<ResultRecord<SocketOps[R]['res']>>

/** One method for one route, as the services have them. */
export function asker(sendMessage: SendMessage) {
  return <R extends Route>(route: R) =>
    (body?: SocketOps[R]['req'], shouldRetry?: () => boolean) =>
      sendMessage(route, body, shouldRetry)
}

/** For what nobody awaits an answer to: it asks no visitor for a login, and without one there is nothing to say. */
export function teller(sendMessage: SendMessage) {
  return <R extends Route>(route: R) =>
    async (body?: SocketOps[R]['req']): Promise<void> => {
      if (hasStoredLogin()) await sendMessage(route, body, () => false)
    }
}

const commonKeys = new Set<string>(['uniacid', 'platform', 'timestamp', 'isProduction', 'uid'] satisfies (keyof BaseFields)[])

/** The one way to ask the game server. Refusals are answers; only a broken connection rejects. */
export function createSendMessage(options: SendMessageOptions): SendMessage {
  const { client, clock } = options

  const recover = joined(async () => {
    try {
      return await options.onUserSessionLost()
    } catch {
      return null
    }
  })

  function complete(body: object): object {
    const { uniacid, platform } = options.getTenant()
    const uid = options.getUid()
    const common: BaseFields = {
      uniacid: String(uniacid),
      platform,
      timestamp: clock.now(),
      isProduction: 1,
      ...(uid !== null && { uid }),
    }
    const isBlank = (value: unknown) => value === undefined || value === null || value === ''
    const given = Object.fromEntries(Object.entries(body).filter(([key, value]) => !(commonKeys.has(key) && isBlank(value))))
    return { ...common, ...given, uniacid: String(given.uniacid || uniacid) }
  }

  async function exchange(route: string, body: object): Promise<ResultRecord> {
    const reply = unwrapped(await client.send(route, { ...body }))
    if (Number(reply.errno) === switchServerErrno) options.onSwitchServer()
    return reply
  }

  async function ask(route: string, body: object = {}, shouldRetry: () => boolean = () => true): Promise<ResultRecord> {
    const sent = complete(body)
    const first = await exchange(route, sent)
    if (Number(first.errno) !== sessionLostErrno || route === routeEnter) return first
    const entered = await recover()
    if (entered === null || !shouldRetry()) return first
    if (entered) return exchange(route, sent).catch(() => first)
    options.onUnrecoverableSessionLoss()
    return first
  }

  // The wire knows no types; the service's handlers answer by the same table.
  return ask as SendMessage
}

/** A success may be the envelope of a refusal. */
export function unwrapped(reply: unknown): ResultRecord {
  const record = normalizeResult(reply)
  const inner = Number(record.errno) === errnoOk && isPlainObject(record.data) && 'errno' in record.data
  return inner ? normalizeResult(record.data) : record
}

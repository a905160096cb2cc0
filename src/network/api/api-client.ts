import { isPlainObject, positive, record, type PlainObject } from '@/core/json'
import type { ApiName, ApiOps, apiNames } from '@/core/protocol/api-ops'
import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { WsServers } from '@/core/protocol/start'
import { backgroundLimitMs } from '@/network/connection/background-limit'
import { errorText, netLog } from '@/network/connection/net-log'
import { getRuntimeConfig, platformFields } from '@/network/connection/runtime-config'
import { parseHostPortList, selectWsServers, type Line } from '@/network/connection/server-lines'
import { hasStoredLines, mergeDiscoveredLines } from '@/network/connection/stored-config'
import type { ClientConfig } from '@/utils/client-config'
import { readStoredUserinfo, type StoredUserRecord } from '@/utils/session'
import { normalizeApiReply } from './api-reply'
import { encodeForm, setTenantParam, signApiUrl } from './api-signature'
import { formHeaders, httpRequest, type HttpReply, type HttpRequestOptions } from './http-request'

const discoverTimeoutMs = 10_000
const pingTimeoutMs = 3000

/** Who calls, from where. */
interface HttpContext {
  /** Normally "": the discovery service tells it. */
  lessonUrl: string
  uniacid: number
  osystem: string
  marketType: string
  appVersion: string
  loginType: string
  signToken: string
  appuid: string
  originuid: string
}

type Signer = Pick<HttpContext, 'loginType' | 'signToken'>
type Sending = Pick<HttpRequestOptions, 'timeout' | 'keepalive'>

/** How a fetch of the lines went, for diagnosis only. */
export interface WsDiscoveryInfo {
  httpOk: boolean
  status: number
  errno: number | null
  qlcpCount: number
  detail: string
}

export type Controller = keyof typeof apiNames
export type Operation<C extends Controller> = (typeof apiNames)[C][number]
export type ApiOp<C extends string, O extends string> = `${C}/${O}` extends infer N extends ApiName ? ApiOps[N] : never

interface ApiClientOptions {
  config: ClientConfig
  /** Browsers may have lines of their own. */
  preferWebLines: boolean
  /** Sees every call, also those that get no answer. */
  watch?<T>(call: Promise<T>): Promise<T>
}

/** The signed business API. A refusal is an answer; a call without one rejects. */
export class ApiClient {
  private readonly options: ApiClientOptions
  /** The running or finished discovery of one device profile. */
  private discovery: { profile: string; url: Promise<string> } | null = null

  constructor(options: ApiClientOptions) {
    this.options = options
  }

  async callApi<C extends Controller, O extends Operation<C>>(
    controller: C,
    op: O,
    params?: ApiOp<C, O>['req'],
    sending?: Sending,
  ): Promise<ResultRecord<ApiOp<C, O>['res']>> {
    // The wire knows no types; the service's handlers answer by the same table.
    return normalizeApiReply(await this.callApiRaw(controller, op, params, sending)) as ResultRecord<ApiOp<C, O>['res']>
  }

  /** The whole answer as it came, for callers that read more than errno, message and data. */
  callApiRaw<C extends Controller, O extends Operation<C>>(
    controller: C,
    op: O,
    params?: ApiOp<C, O>['req'],
    sending?: Sending,
  ): Promise<unknown> {
    const { watch = (call) => call } = this.options
    return watch(this.postLessonApi(buildHttpContext(), operationQuery(`${controller}/${op}`), params, sending))
  }

  /** Whether the service answers at all. */
  isThere(): Promise<boolean> {
    const ping = httpRequest(this.options.config.discoverUrl, { method: 'POST', timeout: pingTimeoutMs })
    return ping.then(({ ok }) => ok, () => false)
  }

  /** For operations that make no sense without a user: nothing is sent without one. */
  async callApiAsUser<C extends Controller, O extends Operation<C>>(
    controller: C,
    op: O,
    params?: ApiOp<C, O>['req'],
  ): Promise<ResultRecord<ApiOp<C, O>['res'] | 0>> {
    const user = readStoredUserinfo()
    if (!user || user.uid === '') return { errno: localFailureErrno, message: '未登录', data: 0 }
    return this.callApi(controller, op, params)
  }

  async postLessonApi(context: HttpContext, query: string, params: object = {}, sending?: Sending): Promise<unknown> {
    const base = await this.resolveLessonUrl(context)
    const user = `&appuid=${encodeURIComponent(context.appuid)}&originuid=${encodeURIComponent(context.originuid)}`
    const reply = await this.postSigned(`${base}${user}&${query.replace(/^&+/, '')}`, context, params, sending)
    if (!reply.ok) throw new Error(`plenk post failed: ${reply.status}`)
    return reply.json()
  }

  /** Signs as this login kind; "" leaves the kind out. */
  postSigned(url: string, signer: Signer, params: object = {}, sending?: Sending): Promise<HttpReply> {
    const { loginType, signToken } = signer
    const signed = signApiUrl(url, { ...this.options.config, loginType, signToken })
    return httpRequest(signed, { method: 'POST', headers: formHeaders, body: encodeForm(params), ...sending })
  }

  /** The address that every call begins with. One discovery serves the run; after a failure the next call tries again. */
  async resolveLessonUrl(context: HttpContext): Promise<string> {
    if (context.lessonUrl.trim()) {
      await this.discoverLinesIfMissing()
      return setTenantParam(context.lessonUrl.trim(), context.uniacid)
    }
    const { osystem, marketType, appVersion, uniacid } = context
    const profile = [osystem, marketType, appVersion, uniacid].join('|')
    if (this.discovery?.profile !== profile) {
      const url = this.discover().then((data) => {
        mergeDiscoveredLines(data)
        const device = { Osystem: osystem, marketType, version: appVersion }
        return `${setTenantParam(String(data.lesson_url), uniacid)}&${encodeForm(device)}`
      })
      const discovery = { profile, url }
      this.discovery = discovery
      url.catch(() => {
        if (this.discovery === discovery) this.discovery = null
      })
    }
    return this.discovery.url
  }

  private async discover(): Promise<PlainObject> {
    const { discoverUrl } = this.options.config
    if (!discoverUrl) throw new Error('missing build setting VITE_DISCOVER_URL')
    const reply = await httpRequest(discoverUrl, { method: 'POST', timeout: discoverTimeoutMs })
    if (!reply.ok) throw new Error(`discover lesson_url failed: ${reply.status}`)
    const { errno, data } = normalizeApiReply(reply.json())
    if (errno !== 0 || !isPlainObject(data) || !data.lesson_url) throw new Error('discover lesson_url failed: invalid payload')
    return data
  }

  private async discoverLinesIfMissing(): Promise<void> {
    if (hasStoredLines()) return
    await this.discover().then(mergeDiscoveredLines, (error: unknown) => netLog('vsko merge 异常', errorText(error)))
  }

  /** The game servers for this configuration; fails only when the API can't be found. */
  async fetchWsLines(): Promise<Line[]> {
    const context = buildHttpContext()
    const base = await this.resolveLessonUrl(context)
    return (await this.fetchWsServers(base, context)).wsServers
  }

  async fetchWsServers(
    base: string,
    signer: Signer,
  ): Promise<{ wsServers: Line[]; wsDiscovery: WsDiscoveryInfo }> {
    const wsDiscovery: WsDiscoveryInfo = { httpOk: false, status: 0, errno: null, qlcpCount: 0, detail: '' }
    let wsServers: Line[] = []
    try {
      const reply = await this.postSigned(`${base}&do=common&op=getWsServer`, signer, { isProduction: 0 }, { timeout: discoverTimeoutMs })
      Object.assign(wsDiscovery, { httpOk: reply.ok, status: reply.status, detail: reply.ok ? '' : `HTTP ${reply.status}` })
      if (reply.ok) wsServers = this.readLines(normalizeApiReply(reply.json()), wsDiscovery)
    } catch (error) {
      wsDiscovery.detail = errorText(error) || 'getWsServer request failed'
    }
    const override = parseHostPortList(this.options.config.devWsOverride)
    if (override.length > 0) wsServers = override
    wsDiscovery.qlcpCount = wsServers.length
    netLog('getWsServer', { wsServers, wsDiscovery })
    return { wsServers, wsDiscovery }
  }

  private readLines(reply: ResultRecord, info: WsDiscoveryInfo): Line[] {
    info.errno = reply.errno
    if (!succeeded(reply)) {
      info.detail = reply.message || `errno=${reply.errno}`
      return []
    }
    const disconnectMs = positive(record<WsServers>(reply.data).tempTime)
    if (disconnectMs) backgroundLimitMs.write(disconnectMs)
    return selectWsServers(reply, getRuntimeConfig().qlcpTripleList, this.options.preferWebLines)
  }
}

/** How an address names an operation, "controller/op"; a controller's own has no second part. */
export function operationQuery(name: string): string {
  const [controller, op] = name.split('/')
  return `do=${controller}${op && `&op=${op}`}`
}

/** Works without a user, too: the ids are then empty. */
export function buildHttpContext(user: StoredUserRecord | null = readStoredUserinfo()): HttpContext {
  const config = getRuntimeConfig()
  const defaults = platformFields(config.system)
  return {
    lessonUrl: config.lessonUrl,
    uniacid: config.uniacid,
    osystem: config.osystem || defaults.osystem,
    marketType: config.marketType || defaults.marketType,
    appVersion: config.appVersion,
    loginType: user?.usertype || config.loginType,
    signToken: config.signToken,
    appuid: String(user?.uid ?? ''),
    originuid: String(user?.originuid ?? ''),
  }
}

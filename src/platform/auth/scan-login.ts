import type { Clock } from '@/core/clock'
import { numberOf, record, textOf, type FieldsOf } from '@/core/json'
import { joined, pause, withLimit } from '@/core/late'
import type { OauthWeb, ScannedUser } from '@/core/protocol/accounts'
import { errnoRefused } from '@/core/protocol/errno'
import type { ProviderName } from '@/core/protocol/providers'
import { succeeded } from '@/core/protocol/result'
import { words } from '@/core/protocol/words'
import type { ApiClient } from '@/network/api/api-client'
import { getRuntimeConfig } from '@/network/connection/runtime-config'
import type { LoginPayload } from './auth-service'

/** Only these two can be scanned. */
export type ScanProvider = 'weixin' | 'qq'

export interface OauthWebConfig {
  wxAppid: string
  qqAppid: string
  callbackBase: string
  /** Where the service asks in place of a company that it isn't connected to. */
  standIns: Partial<Record<ProviderName, string>>
}

export interface ScanAddress {
  url: string
  /** The company's page has a code of its own; else this address is what another phone scans. */
  showsCode: boolean
}

type OauthWebResult = { ok: true; cfg: OauthWebConfig } | { ok: false; reason: 'missing' | 'error'; message: string }

export type ScanResult =
  | { status: 'confirmed'; userinfo: FieldsOf<ScannedUser & { code: string }> }
  | { status: 'expired' | 'canceled' }
  | { status: 'refused'; message: string }

export interface ScanPollHandle {
  result: Promise<ScanResult>
  /** The user has closed the page, maybe with an answer that hasn't been fetched yet. */
  leave(): void
  cancel(): void
}

export const pollLimitMs = 180_000
const pollEveryMs = 1000
const lastAskMs = 2000

/** Lets people prove themselves on a web page of their company, while the app waits for what comes of it. */
export class ScanLogin {
  private readonly api: Pick<ApiClient, 'callApi'>
  private readonly clock: Clock
  private known: OauthWebResult | null = null

  constructor({ api, clock }: { api: Pick<ApiClient, 'callApi'>; clock: Clock }) {
    this.api = api
    this.clock = clock
  }

  /** What the service is set up for; asked once, unless it gave no answer. */
  readonly fetchOauthWebConfig = joined(async (): Promise<OauthWebResult> => {
    if (this.known) return this.known
    try {
      const reply = await this.api.callApi('login', 'oauthWeb')
      const result = succeeded(reply) ? readConfig(record<OauthWeb>(reply.data)) : refused(reply.message)
      if (result.ok || result.reason === 'missing') this.known = result
      return result
    } catch (error) {
      return { ok: false, reason: 'error', message: error instanceof Error ? error.message : '' }
    }
  })

  /** The page where the user proves himself; null when the service isn't set up for it. */
  async scanAddress(provider: ScanProvider, deviceId: string): Promise<ScanAddress | null> {
    const result = await this.fetchOauthWebConfig()
    if (!result.ok || !(provider === 'qq' ? result.cfg.qqAppid : result.cfg.wxAppid)) return null
    const url = `${oauthCallbackBase(result.cfg, getRuntimeConfig().uniacid)}&do=login&op=${provider}&platform=APP&deviceId=${encodeURIComponent(deviceId)}`
    return { url, showsCode: !(provider in result.cfg.standIns) }
  }

  /** Asks again and again what the user did on the page that was opened for `deviceId`. */
  poll(deviceId: string): ScanPollHandle {
    let ended = false
    let settle: (result: ScanResult) => void = () => {}
    const stopped = new Promise<ScanResult>((resolve) => {
      settle = resolve
    })
    const stop = (result: ScanResult) => {
      ended = true
      settle(result)
    }
    const ask = async (): Promise<ScanResult | null> => {
      const reply = await this.api.callApi('login', 'getUserinfo', { deviceId })
      if (succeeded(reply)) return { status: 'confirmed', userinfo: record<ScannedUser & { code: string }>(reply.data) }
      return reply.errno === errnoRefused ? { status: 'refused', message: reply.message } : null
    }
    const asking = async (): Promise<ScanResult> => {
      const end = this.clock.now() + pollLimitMs
      while (!ended && this.clock.now() <= end) {
        // The user confirms elsewhere, also while this phone has no line.
        const answer = await ask().catch(() => null)
        if (answer) return answer
        await pause(this.clock, pollEveryMs)
      }
      return { status: 'expired' }
    }
    const result = Promise.race([stopped, asking()]).finally(() => {
      ended = true
    })
    const leave = async () => {
      if (ended) return
      const answer = await withLimit(ask(), lastAskMs, this.clock, () => new Error('late')).catch(() => null)
      stop(answer ?? { status: 'canceled' })
    }
    return { result, leave: () => void leave(), cancel: () => stop({ status: 'canceled' }) }
  }
}

/** Only the app that made it waits for this scan, so it can't be guessed; it tells nothing about the device. */
export function makeScanKey(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  return `web-scan-${Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')}`
}

type ScanPayload = (user: FieldsOf<ScannedUser>) => LoginPayload

/** The user who has scanned, as his company's login describes him; the ticket is his proof. */
export const scanPayloads: Readonly<Record<ScanProvider, ScanPayload>> = { weixin: toWechatScanPayload, qq: toQqScanPayload }

function toWechatScanPayload({ openid, unionid, nickname, headimgurl, sex, ticket }: FieldsOf<ScannedUser>): LoginPayload {
  return {
    type: 'weixin', openId: textOf(openid), unionId: textOf(unionid), nickName: textOf(nickname), avatarUrl: textOf(headimgurl), gender: textOf(sex),
    ticket: textOf(ticket),
  }
}

function toQqScanPayload({ openid, unionid, nickname, headimgurl, sex, ticket }: FieldsOf<ScannedUser>): LoginPayload {
  return {
    type: 'qq', openId: textOf(openid), unionid: textOf(unionid), nickname: textOf(nickname), headimgurl: textOf(headimgurl),
    gender_type: numberOf(sex) === 1 ? '1' : '0', ticket: textOf(ticket),
  }
}

function oauthCallbackBase({ callbackBase }: OauthWebConfig, tenant: number): string {
  return `${callbackBase}/app/index.php?i=${tenant}&c=entry&m=rorazuv_iverad`
}

function readConfig({ wx_appid, qq_appid, callback_base, stand_in }: FieldsOf<OauthWeb>): OauthWebResult {
  const [wxAppid, qqAppid] = [textOf(wx_appid), textOf(qq_appid)]
  const callbackBase = textOf(callback_base).replace(/\/+$/, '')
  const pages = Object.entries(record(stand_in)).map(([provider, page]) => [provider, textOf(page)])
  if (!callbackBase || !(wxAppid || qqAppid)) return refused(words.notConfigured)
  return { ok: true, cfg: { wxAppid, qqAppid, callbackBase, standIns: Object.fromEntries(pages) } }
}

function refused(message: string): OauthWebResult {
  return { ok: false, reason: message.includes(words.notConfigured) ? 'missing' : 'error', message }
}

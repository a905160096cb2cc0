import type { Clock } from '@/core/clock'
import { record, type PlainObject } from '@/core/json'
import { providerLabels, providerNames, type ProviderName } from '@/core/protocol/providers'
import { native } from '@/kit/native'
import { errorText } from '@/network/connection/net-log'
import { openWebShell } from '@/utils/web/web-shell'
import type { LoginPayload } from './auth-service'
import { raceAuthTimeout } from './auth-timeout'
import { authorising } from './authorising'
import { providerPayloads } from './provider-payloads'
import { makeScanKey, pollLimitMs, type OauthWebConfig, type ScanLogin, type ScanResult } from './scan-login'

declare module '@/kit/native' {
  interface Plugins {
    /** The phone's login service, which asks the apps of other companies. */
    Login: {
      providers(): Promise<string[]>
      /** What the company's app brings back: `authResult`, and by company openid, unionid, access_token, code or userInfo. */
      login(provider: string): Promise<PlainObject>
      userInfo(provider: string): Promise<PlainObject>
    }
  }
}

type StandIns = OauthWebConfig['standIns']
type Scans = Pick<ScanLogin, 'fetchOauthWebConfig' | 'poll'>

function answerOf(provider: ProviderName, result: ScanResult): PlainObject {
  if (result.status === 'confirmed') return { code: result.userinfo.code, authResult: { identityToken: result.userinfo.code } }
  if (result.status === 'refused') throw new Error(result.message)
  const label = providerLabels[provider]
  throw new Error(result.status === 'expired' ? `${label}没有返回授权结果，请重试或换其他方式登录` : `已取消${label}授权`)
}

/** Has people prove themselves at their company, and makes a login payload of what it says. */
export class ProviderLogin {
  private readonly scanLogin: Scans
  private readonly clock: Clock

  constructor({ scanLogin, clock }: { scanLogin: Scans; clock: Clock }) {
    this.scanLogin = scanLogin
    this.clock = clock
  }

  /** Those that can be asked here. As long as the service doesn't answer, the usual two are there to say so. */
  async available(): Promise<ProviderName[]> {
    const standIns = await this.standIns().catch((): StandIns => ({ weixin: '', qq: '' }))
    const phone = (await native('Login')?.providers().catch(() => null)) ?? []
    return providerNames.filter((name) => name in standIns || phone.includes(name))
  }

  /** Rejects with a text for the user. `signsIn`: nothing but a login comes of it, so it can go on after a reload. */
  async authorise(provider: ProviderName, { signsIn = false } = {}): Promise<LoginPayload> {
    const page = (await this.standIns())[provider]
    const answer = page ? await this.askOnPage(provider, page, signsIn) : await this.askApp(provider)
    const auth = record(answer.authResult)
    const user = page || provider === 'apple' ? {} : await this.userInfo(provider)
    return providerPayloads[provider]({ answer, auth, user })
  }

  /** What the user signs in with who was about to when the app was loaded anew; null when there is nothing to go on with. */
  async goOn(): Promise<LoginPayload | null> {
    const { provider, key, signsIn, since } = authorising.read()
    try {
      if (!provider || this.clock.now() - since > pollLimitMs) return null
      if (!signsIn) throw new Error(`页面已重新加载，请返回后重新授权${providerLabels[provider]}`)
      const answer = answerOf(provider, await this.scanLogin.poll(key).result)
      return providerPayloads[provider]({ answer, auth: record(answer.authResult), user: {} })
    } finally {
      authorising.remove()
    }
  }

  private async standIns(): Promise<StandIns> {
    const config = await this.scanLogin.fetchOauthWebConfig()
    if (!config.ok && config.reason === 'error') throw new Error('网络不太好，请稍后重试')
    return config.ok ? config.cfg.standIns : {}
  }

  private async askApp(provider: ProviderName): Promise<PlainObject> {
    const phone = native('Login')
    const known = await phone?.providers().catch((error: unknown) => {
      throw new Error(`获取登录通道失败：${errorText(error)}`, { cause: error })
    })
    if (!phone || !known?.includes(provider)) throw new Error(`当前设备未安装 ${providerLabels[provider]} 客户端或未启用对应模块`)
    return raceAuthTimeout(provider, () => phone.login(provider), this.clock)
  }

  /** The service's own page, in place of the company's app. */
  private async askOnPage(provider: ProviderName, page: string, signsIn: boolean): Promise<PlainObject> {
    const label = providerLabels[provider]
    const key = makeScanKey()
    authorising.write({ provider, key, signsIn, since: this.clock.now() })
    const shell = await openWebShell(`${label}授权`, `${page}?key=${key}`)
    const poll = this.scanLogin.poll(key)
    void shell.closed.then(poll.leave)
    const result = await poll.result.finally(() => {
      authorising.remove()
      return shell.close()
    })
    return answerOf(provider, result)
  }

  private async userInfo(provider: ProviderName): Promise<PlainObject> {
    const answer = await native('Login')?.userInfo(provider).catch(() => ({}))
    return record(record(answer).userInfo)
  }
}

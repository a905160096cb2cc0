import type { ScanAnswer } from '@/core/protocol/accounts'
import { providerLabels, type ProviderName } from '@/core/protocol/providers'
import { isPrivate } from '../core/addresses'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import { Grants } from './grants'
import { platforms } from './platforms'
import type { Proof, ProviderUser } from './provider'
import { Scans } from './scans'

export const noProof: Proof = { ticket: '', code: '', accessToken: '', openId: '', identityToken: '' }

/** Who people are at the companies whose accounts they sign in with. */
export class Providers {
  readonly scans: Scans
  private readonly core: Core
  private readonly grants: Grants

  constructor(core: Core) {
    this.core = core
    this.scans = new Scans(core)
    this.grants = new Grants(core)
  }

  isConfigured(name: ProviderName): boolean {
    const { weixinWeb, ...keys } = this.core.settings.providers
    if (name === 'apple') return keys.apple.id !== ''
    return keys[name].secret !== '' || (name === 'weixin' && weixinWeb.secret !== '')
  }

  /** The service's own page takes the place of a company that isn't configured. */
  standsIn(name: ProviderName): boolean {
    return !this.isConfigured(name) && isPrivate(this.core.settings)
  }

  /** `redirect` is where a web page brought the proof. */
  async identify(name: ProviderName, proof: Proof, redirect?: string): Promise<ProviderUser> {
    const label = providerLabels[name]
    if (!proof.ticket && !this.isConfigured(name) && !this.standsIn(name)) throw refuse(`暂不支持${label}登录，请换其他方式`)
    const user = await this.find(name, proof, redirect)
    if (!user) throw refuse(`${label}授权已失效，请重新授权`)
    return user
  }

  /** The user has allowed it on a web page; the app that waits for the scan gets his proof. */
  async finishScan(key: string, name: ProviderName, proof: Proof, redirect?: string): Promise<void> {
    const user = await this.identify(name, proof, redirect)
    const [unionid = '', openid = unionid] = user.ids
    const { nickname, avatar: headimgurl, gender: sex } = user
    this.scans.finish(key, { openid, unionid, nickname, headimgurl, sex, ticket: this.grants.issue(name, user) })
  }

  /** What the company's app would bring back for this account of its own. */
  standInAnswer(name: ProviderName, account: string): ScanAnswer & { code: string } {
    return { code: this.grants.issue(name, { ids: [`stand-in ${account}`], nickname: account, avatar: '', gender: 0 }) }
  }

  private async find(name: ProviderName, proof: Proof, redirect?: string): Promise<ProviderUser | null> {
    if (proof.ticket) return this.grants.redeem(name, proof.ticket)
    const { clock, settings } = this.core
    if (this.isConfigured(name)) return platforms[name]({ proof, settings: settings.providers, clock, redirect })
    // An identity token holds until it ends, a code once.
    return name === 'apple' ? this.grants.redeem(name, proof.identityToken, true) : this.grants.redeem(name, proof.code)
  }
}

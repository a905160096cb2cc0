import type { GuestBindConflict, GuestBound, LoginReply } from '@/core/protocol/accounts'
import { errnoIdentityOwned } from '@/core/protocol/errno'
import type { ProviderName } from '@/core/protocol/providers'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Proof, ProviderUser } from '../providers/provider'
import type { Providers } from '../providers/providers'
import type { Account } from './account'
import type { Accounts } from './accounts'
import { providedNickname } from './nickname'

/** A number that its user has just shown to be his. */
interface ProvenMobile {
  mobile: string
  ticket: string
}

/** The account that should get the number has another one: it is asked about before anything changes. */
export interface MobileConflict {
  conflict: Account
}

/** Signs people in whom a provider knows, and lets guests join such an identity to their account. */
export class ProviderLogins {
  private readonly core: Core
  private readonly accounts: Accounts
  private readonly providers: Providers

  constructor(core: Core, { accounts, providers }: { accounts: Accounts; providers: Providers }) {
    this.core = core
    this.accounts = accounts
    this.providers = providers
  }

  /** `nickname` counts only for a new account of a provider that doesn't tell any. */
  async login(name: ProviderName, proof: Proof, { proven, nickname }: { proven?: ProvenMobile; nickname: string }): Promise<LoginReply | MobileConflict> {
    const user = await this.providers.identify(name, proof)
    return this.core.store.transaction(() => {
      const known = this.find(name, user)
      if (proven && known?.mobile && known.mobile !== proven.mobile) {
        this.accounts.mobileTickets.noteConflict(proven.ticket, proven.mobile, known.uid)
        return { conflict: known }
      }
      const account = known ?? this.open(name, user, nickname)
      if (proven) this.bindMobile(account.uid, proven)
      this.remember(name, user, account.uid)
      const reply = this.accounts.issueLogin(account)
      return known ? reply : { ...reply, is_new: 1 }
    })
  }

  /** The guest's account stays as it is, and from now on the provider's user signs in to it. */
  async bindGuest(uid: number, name: ProviderName, proof: Proof): Promise<GuestBound> {
    this.needGuest(uid)
    const user = await this.providers.identify(name, proof)
    return this.core.store.transaction(() => {
      this.needGuest(uid)
      const owner = this.find(name, user)
      if (owner && owner.uid !== uid) {
        const conflict: GuestBindConflict = { conflict: 1, channel: name, owner: { uid: owner.uid, nickname: owner.nickname } }
        throw refuse('该身份已有账号', errnoIdentityOwned, conflict)
      }
      this.remember(name, user, uid)
      this.accounts.change(uid, { kind: name })
      return { login: name }
    })
  }

  private needGuest(uid: number): void {
    if (this.accounts.get(uid).kind !== 'yk') throw refuse('当前账号无需绑定')
  }

  private find(name: ProviderName, { ids }: ProviderUser): Account | undefined {
    return ids.map((id) => this.accounts.byIdentity(name, id)).find(Boolean)
  }

  private open(name: ProviderName, user: ProviderUser, told: string): Account {
    const { avatar, gender } = user
    const nickname = providedNickname(user.nickname || told)
    return this.accounts.create({ kind: name, gender, ...(avatar && { avatar }), ...(nickname && { nickname }) })
  }

  private bindMobile(uid: number, { mobile, ticket }: ProvenMobile): void {
    if (!this.accounts.mobileTickets.redeem(ticket, mobile)) throw refuse('手机号验证已过期，请重新获取验证码')
    this.accounts.setMobile(uid, mobile)
  }

  /** The provider may tell one of the ids only, and another one next time. */
  private remember(name: ProviderName, { ids }: ProviderUser, uid: number): void {
    for (const id of ids) this.accounts.addIdentity(name, id, uid)
  }
}

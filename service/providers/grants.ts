import type { ProviderName } from '@/core/protocol/providers'
import { Tickets } from '../common/ticket'
import { seconds } from '../core/clock'
import type { ProviderUser } from './provider'

const validFor = 300

/** Proofs that this service gives out itself, in place of a provider or after a scan. */
export class Grants extends Tickets<{ user: ProviderUser }> {
  protected readonly kind = 'grant'

  issue(provider: ProviderName, user: ProviderUser): string {
    return this.add(provider, { expires_at: seconds(this.core.clock) + validFor, user })
  }

  /** Whose it is; null when it has ended. It works once, unless it is to stay. */
  redeem(provider: ProviderName, id: string, stays = false): ProviderUser | null {
    const grant = this.tickets.get({ id, kind: this.kind, key: provider })
    if (!grant || grant.expires_at < seconds(this.core.clock)) return null
    if (!stays) this.tickets.remove({ id })
    return grant.user
  }
}

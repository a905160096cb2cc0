import type { Accounts } from './accounts/accounts'
import type { Core } from './core/core'
import type { Usage } from './platform/usage'
import type { ApiHandlers, SocketHandlers } from './wire/registry'
import type { WebHandlers } from './wire/web'

/** The core and the capabilities, each under its name. */
export interface Service extends Core {
  accounts: Accounts
  usage: Usage
}

/** What a capability answers. */
export interface Operations {
  socket?: SocketHandlers
  api?: ApiHandlers
  /** Addresses that are neither. */
  web?: WebHandlers
  /** What "/dev/give" can hand out, by name. */
  gifts?: Readonly<Record<string, (uid: number, value: unknown) => void>>
}

import type { Accounts } from './accounts/accounts'
import type { Core } from './core/core'
import type { Analyses } from './engine/analyses'
import type { Computer } from './engine/computer'
import type { EnginePool } from './engine/engine-pool'
import type { Evaluations } from './engine/evaluations'
import type { Referee } from './engine/referee'
import type { Blacklist } from './members/blacklist'
import type { Members } from './members/members'
import type { Orders } from './orders/orders'
import type { Usage } from './platform/usage'
import type { Purse } from './purse/purse'
import type { LevelScores } from './ratings/level-scores'
import type { Ratings } from './ratings/ratings'
import type { Records } from './records/records'
import type { ApiHandlers, SocketHandlers } from './wire/registry'
import type { WebHandlers } from './wire/web'

/** The core and the capabilities, each under its name. */
export interface Service extends Core {
  accounts: Accounts
  analyses: Analyses
  blacklist: Blacklist
  computer: Computer
  engines: EnginePool
  evaluations: Evaluations
  levelScores: LevelScores
  members: Members
  orders: Orders
  purse: Purse
  ratings: Ratings
  records: Records
  referee: Referee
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

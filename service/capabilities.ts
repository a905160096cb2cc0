import { Accounts } from './accounts/accounts'
import { accountOperations } from './accounts/ops'
import { accountSteps } from './accounts/schema'
import { seedAccounts } from './accounts/seed'
import type { Core } from './core/core'
import type { Steps } from './core/store'
import { Analyses } from './engine/analyses'
import { Computer } from './engine/computer'
import { EnginePool } from './engine/engine-pool'
import { Evaluations } from './engine/evaluations'
import { engineOperations } from './engine/ops'
import { Referee } from './engine/referee'
import { engineSteps } from './engine/schema'
import type { Engine } from './engine/search'
import { UciEngine } from './engine/uci-engine'
import { Blacklist, blacklistSteps } from './members/blacklist'
import { blacklistOperations, seedBlacklist } from './members/blacklist-ops'
import { Members } from './members/members'
import { memberOperations } from './members/ops'
import { orderOperations } from './orders/ops'
import { Orders } from './orders/orders'
import { orderSteps } from './orders/schema'
import { seedOrders } from './orders/seed'
import { platformOperations } from './platform/ops'
import { platformSteps } from './platform/schema'
import { Usage } from './platform/usage'
import { practiceOperations } from './practice/ops'
import { purseOperations } from './purse/ops'
import { Purse } from './purse/purse'
import { purseSteps } from './purse/schema'
import { seedPurse } from './purse/seed'
import { LevelScores } from './ratings/level-scores'
import { ratingOperations } from './ratings/ops'
import { Ratings } from './ratings/ratings'
import { ratingSteps } from './ratings/schema'
import { seedRatings } from './ratings/seed'
import { recordOperations } from './records/ops'
import { Records } from './records/records'
import { recordSteps } from './records/schema'
import type { Operations, Service } from './service'
import { walletOperations } from './wallet/ops'

interface Capability {
  /** Its tables (schema.ts). */
  steps?: Steps
  /** What a new demo database holds (seed.ts); runs in this order. */
  seed?(service: Service): void
  /** What it answers (ops.ts). */
  operations(service: Service): Operations
}

/** A new capability is a folder, a line here, and its object in `buildService` when others call it. */
export const capabilities: readonly Capability[] = [
  { steps: accountSteps, seed: seedAccounts, operations: accountOperations },
  { steps: blacklistSteps, seed: seedBlacklist, operations: blacklistOperations },
  { steps: purseSteps, seed: seedPurse, operations: purseOperations },
  { steps: platformSteps, operations: platformOperations },
  { steps: orderSteps, seed: seedOrders, operations: orderOperations },
  { operations: memberOperations },
  { steps: recordSteps, operations: recordOperations },
  { steps: engineSteps, operations: engineOperations },
  { steps: ratingSteps, seed: seedRatings, operations: ratingOperations },
  { operations: practiceOperations },
  { operations: walletOperations },
]

export function buildService(core: Core, openEngine: () => Engine = () => new UciEngine()): Service {
  const accounts = new Accounts(core)
  const orders = new Orders(core)
  const ratings = new Ratings(core)
  const records = new Records(core, accounts)
  const engines = new EnginePool(openEngine, core.settings.engineWorkers)
  const evaluations = new Evaluations(core, engines)
  const referee = new Referee(core, { records, evaluations })
  return {
    ...core,
    accounts,
    analyses: new Analyses(core, { engines, evaluations, orders }),
    blacklist: new Blacklist(core),
    computer: new Computer(core, { engines, orders, referee }),
    engines,
    evaluations,
    levelScores: new LevelScores(core),
    members: new Members(core, accounts, orders, ratings),
    orders,
    purse: new Purse(core),
    ratings,
    records,
    referee,
    usage: new Usage(core),
  }
}

import { Accounts } from './accounts/accounts'
import { accountOperations } from './accounts/ops'
import { accountSteps } from './accounts/schema'
import { seedAccounts } from './accounts/seed'
import type { Core } from './core/core'
import type { Steps } from './core/store'
import { platformOperations } from './platform/ops'
import { platformSteps } from './platform/schema'
import { Usage } from './platform/usage'
import type { Operations, Service } from './service'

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
  { steps: platformSteps, operations: platformOperations },
]

export function buildService(core: Core): Service {
  return { ...core, accounts: new Accounts(core), usage: new Usage(core) }
}

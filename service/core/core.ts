import type { Settings } from '../settings'
import type { MovableClock } from './clock'
import type { Connections } from './connections'
import type { Disk } from './disk'
import type { Random } from './random'
import type { Store } from './store'

/** What every capability stands on. */
export interface Core {
  settings: Settings
  clock: MovableClock
  random: Random
  store: Store
  disk: Disk
  connections: Connections
}

/** What `run` writes is kept and what follows from it happens, or neither. */
export function atomically<T>({ store, connections }: { store: Pick<Store, 'transaction'>; connections: Connections }, run: () => T): T {
  return connections.outbox.attempt(() => store.transaction(run))
}

import type { Settings } from '../settings'
import { ServiceClock, type MovableClock } from './clock'
import { Connections } from './connections'
import { Disk } from './disk'
import { systemRandom, type Random } from './random'
import { Store, type Steps } from './store'

/** What every capability stands on. */
export interface Core {
  settings: Settings
  clock: MovableClock
  random: Random
  store: Store
  disk: Disk
  connections: Connections
}

/** With the database that lies in `settings.dataDir`, or a new one. */
export function openCore(settings: Settings, steps: Steps, clock: MovableClock = new ServiceClock(), random: Random = systemRandom): Core {
  const store = new Store(settings.dataDir, steps, clock.now())
  return { settings, clock, random, store, disk: new Disk(clock, settings.dataDir), connections: new Connections() }
}

/** What `run` writes is kept and what follows from it happens, or neither. */
export function atomically<T>({ store, connections }: { store: Pick<Store, 'transaction'>; connections: Connections }, run: () => T): T {
  return connections.outbox.attempt(() => store.transaction(run))
}

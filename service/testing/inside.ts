import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { ServiceClock, type MovableClock } from '../core/clock'
import { Connections, type Connection } from '../core/connections'
import { Disk } from '../core/disk'
import { systemRandom, type Random } from '../core/random'
import { Store } from '../core/store'
import { runSeeds, steps } from '../database'
import type { Engine } from '../engine/search'
import { buildService, type Operations, type Service } from '../service'
import { readSettings, type Settings } from '../settings'
import { Registry } from '../wire/registry'

export interface Inside {
  service: Service
  registry: Registry
  /** Somebody who has entered, and what was pushed to him. */
  enter(uid: number): { connection: Connection; pushes: [name: string, data: unknown][] }
  close(): void
}

interface InsideOptions {
  clock?: MovableClock
  random?: Random
  engine?: () => Engine
  settings?: Partial<Settings>
}

/** The service without its wire, for what no app can reach yet. */
export function openInside(
  operations: (service: Service) => Operations, { clock = new ServiceClock(), random = systemRandom, engine, settings }: InsideOptions = {},
): Inside {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'inside-'))
  const store = new Store(dataDir, steps, 0)
  const connections = new Connections()
  const core = { settings: { ...readSettings({ ENDING_SPACE: '0', LIBRARY_GAMES: '600' }), ...settings, dataDir }, clock, random, store, disk: new Disk(clock, dataDir), connections }
  const service = buildService(core, engine)
  runSeeds(service)
  const registry = new Registry(store, connections, clock)
  const { socket = {}, api = {} } = operations(service)
  registry.add(socket)
  registry.add(api)
  return {
    service,
    registry,
    enter(uid) {
      const pushes: [string, unknown][] = []
      const connection: Connection = {
        login: null, address: `http://${uid}.test`, send: (name, data) => pushes.push([name, data]), close() {}, drop() {},
      }
      connections.enter(connection, { uid, id: String(uid) })
      return { connection, pushes }
    },
    close() {
      store.close()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

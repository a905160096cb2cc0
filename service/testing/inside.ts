import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { ServiceClock } from '../core/clock'
import { Connections, type Connection } from '../core/connections'
import { systemRandom } from '../core/random'
import { Store } from '../core/store'
import { runSeeds, steps } from '../database'
import { buildService, type Operations, type Service } from '../service'
import { readSettings } from '../settings'
import { Registry } from '../wire/registry'

export interface Inside {
  service: Service
  registry: Registry
  /** Somebody who has entered, and what was pushed to him. */
  enter(uid: number): { connection: Connection; pushes: [name: string, data: unknown][] }
  close(): void
}

/** The service without its wire, for what no app can reach yet. */
export function openInside(operations: (service: Service) => Operations): Inside {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'inside-'))
  const store = new Store(dataDir, steps, 0)
  const connections = new Connections()
  const service = buildService({ settings: { ...readSettings({}), dataDir }, clock: new ServiceClock(), random: systemRandom, store, connections })
  runSeeds(service)
  const registry = new Registry(store, connections)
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

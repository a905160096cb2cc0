/*
 * Builds the service inside the test's own process on a temporary directory, with no server in
 * front. The core is opened first, then the service is built on it and seeded, and only after that
 * are the caller's operations made and registered. Tests ask through registry, or enter a
 * connection whose sends pile up in pushes. Whoever opens it has to call close, which removes the
 * directory.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { MovableClock } from '../core/clock'
import type { Connection } from '../core/connections'
import { openCore } from '../core/core'
import type { Random } from '../core/random'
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
  operations: (service: Service) => Operations, { clock, random, engine, settings }: InsideOptions = {},
): Inside {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'inside-'))
  // Later spreads win: a test's settings replace the defaults, and dataDir comes last so that the
  // temporary directory is used in any case.
  const core = openCore({ ...readSettings({ ENDING_SPACE: '0', LIBRARY_GAMES: '600' }), ...settings, dataDir }, steps, clock, random)
  const { store, connections } = core
  const service = buildService(core, engine)
  runSeeds(service)
  const registry = new Registry(store, connections, core.clock)
  // Either group may be left out by the caller and then counts as empty.
  const { socket = {}, api = {} } = operations(service)
  registry.add(socket)
  registry.add(api)
  return {
    service,
    registry,
    enter(uid) {
      const pushes: [string, unknown][] = []
      // Sends are kept in the order they come, and close and drop do nothing, so the connection
      // stays entered.
      const connection: Connection = {
        login: null, address: `http://${uid}.test`, send: (name, data) => pushes.push([name, data]), close() {}, drop() {},
      }
      connections.enter(connection, { uid, id: String(uid) })
      return { connection, pushes }
    },
    close() {
      // The store is closed before its files are removed.
      store.close()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

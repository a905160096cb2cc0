/*
 * Runs a whole service for one test from settings that the test may override in part. The clients
 * made through it are noted, so that its close can end them first, then the service, and remove
 * the temporary folder last, when the service is done with it.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createService, type RunningService, type ServiceOptions } from '../app'
import { readSettings, type Settings } from '../settings'
import { Client } from './client'

export interface TestService extends RunningService {
  settings: Settings
  client(): Client
}

/** A service of its own on a free port; its data goes when it closes, unless the settings name a folder. */
export async function startService(settings: Partial<Settings> = {}, options: ServiceOptions = {}): Promise<TestService> {
  const dataDir = settings.dataDir ?? mkdtempSync(path.join(tmpdir(), 'service-'))
  // Later spreads win: a test's settings go over the defaults, and dataDir over both.
  const all = { ...readSettings({ PORT: '0', DEV: '1', ENDING_SPACE: '0', LIBRARY_GAMES: '600' }), ...settings, dataDir }
  const service = await createService(all, options)
  const clients: Client[] = []
  return {
    ...service,
    settings: all,
    client() {
      const client = new Client(service.url)
      clients.push(client)
      return client
    },
    async close() {
      for (const client of clients) client.close()
      await service.close()
      if (!settings.dataDir) rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

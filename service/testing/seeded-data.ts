import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { ServiceClock } from '../core/clock'
import { Connections } from '../core/connections'
import { Disk } from '../core/disk'
import { systemRandom } from '../core/random'
import { Store } from '../core/store'
import { runSeeds, steps } from '../database'
import { buildService } from '../service'
import { readSettings } from '../settings'

let seeded = ''

/** Gives a new service what every empty one begins with, and the games of the library. It is made once in a process. */
export function copySeededData(dataDir: string): void {
  seeded ||= makeSeededData()
  cpSync(seeded, dataDir, { recursive: true })
}

function makeSeededData(): string {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'seeded-'))
  process.on('exit', () => rmSync(dataDir, { recursive: true, force: true }))
  const clock = new ServiceClock()
  const store = new Store(dataDir, steps, clock.now())
  const settings = { ...readSettings({ LIBRARY_GAMES: '600' }), dataDir }
  const service = buildService({ settings, clock, random: systemRandom, store, disk: new Disk(clock, dataDir), connections: new Connections() })
  runSeeds(service)
  service.gameBase.open()
  clock.stop()
  store.close()
  return dataDir
}

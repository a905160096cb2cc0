import { cpSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { ServiceClock } from '../core/clock'
import { openCore } from '../core/core'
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
  const clock = new ServiceClock()
  const service = buildService(openCore({ ...readSettings({ LIBRARY_GAMES: '600' }), dataDir }, steps, clock))
  runSeeds(service)
  service.gameBase.open()
  clock.stop()
  service.store.close()
  return dataDir
}

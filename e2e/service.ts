import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { copySeededData } from '../service/testing/seeded-data'
import { shareEngine } from '../service/testing/shared-engine'
import { startService, type TestService } from '../service/testing/start'
import { patience } from './patience'

/** Signs what the store of a phone has sold. */
export const storeKey = 'a key of the store'

let dataDir = ''
let service: Promise<TestService> | null = null

/** The service of this test file, with the people of the demo. It runs in this process, with the embedded engine. */
export async function serviceAddress(): Promise<string> {
  service ??= start()
  return (await service).url
}

async function start(port = 0): Promise<TestService> {
  if (!dataDir) {
    dataDir = mkdtempSync(path.join(tmpdir(), 'xiangqi-'))
    copySeededData(dataDir)
  }
  const settings = {
    port, dataDir, storeKey, appDist: distFolder('dist-test'), engineWorkers: 2, photoTime: patience, longestSilence: patience,
    // Without room for all classic endings nothing is solved that no test asks for.
    endingSpace: 1,
  }
  const started = await startService(settings, { engine: shareEngine })
  started.prepare()
  return started
}

export const distFolder = (name: string): string => path.resolve(import.meta.dirname, '..', name)

/** It is gone, as after a crash. */
export async function stopService(): Promise<void> {
  const running = await service
  service = null
  await running?.close()
}

/** It is back at this address, with everything that it kept. */
export async function restartService(address: string): Promise<void> {
  await stopService()
  service = start(Number(new URL(address).port))
  await service
}

/** After a file: the next one begins anew. */
export async function endService(): Promise<void> {
  await stopService()
  if (dataDir) rmSync(dataDir, { recursive: true, force: true })
  dataDir = ''
}

/*
 * Starts the service with the settings of the environment, or, with --missing, prints what the
 * service reports as missing and ends. A failure in either way comes to the one catch below, which
 * prints a message and exits with code 1.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createService } from './app'
import { removeData } from './core/store'
import { readSettings } from './settings'

const options = new Set(process.argv.slice(2))

// Whoever read the output may have gone; complaining about that would go there too, without end.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {})

// One broken timer or request must not end everybody's games.
process.on('uncaughtException', (error) => console.error(error))

try {
  if (options.has('--missing')) await printMissing()
  else await serve()
} catch (error) {
  const taken = error instanceof Error && 'code' in error && error.code === 'EADDRINUSE'
  console.error(taken ? 'The port is in use: set PORT to another one.' : error instanceof Error ? error.message : error)
  process.exit(1)
}

async function serve(): Promise<void> {
  const settings = readSettings(process.env)
  // Has to happen before the service is created, which then starts without the old data.
  if (options.has('--reset')) removeData(settings.dataDir)
  const service = await createService(settings)
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    // The process exits even if closing fails. Since the handler runs once, a second signal of the
    // same kind ends the process at once.
    process.once(signal, () => void service.close().finally(() => process.exit()))
  }
  if (!process.env.QUIET) {
    console.log(settings.publicUrl || service.url)
    console.log(`Analyses: ${settings.engine || 'embedded engine'}`)
  }
  service.prepare()
}

/**
 * Works in a temporary directory and ignores the environment's settings, so that the real data
 * isn't touched.
 */
async function printMissing(): Promise<void> {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'service-'))
  const service = await createService({ ...readSettings({ PORT: '0' }), dataDir, seed: 'none' })
  console.log(service.missing.join('\n'))
  await service.close()
  rmSync(dataDir, { recursive: true })
}

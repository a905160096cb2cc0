import { spawn } from 'node:child_process'
import { Client } from './client'

export interface SpawnedService {
  client(): Client
  /** Without any chance to tidy up. */
  kill(): void
}

/** The service as a process of its own, as it starts for people, on a free port. */
export async function spawnService(env: Record<string, string>): Promise<SpawnedService> {
  const child = spawn(process.execPath, ['--max-semi-space-size=64', '--import', 'tsx', 'service/main.ts'], {
    env: { ...process.env, PORT: '0', QUIET: '', ...env },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const url = await new Promise<string>((resolve, reject) => {
    child.stdout.once('data', (line) => resolve(String(line).split('\n')[0]!.trim()))
    child.once('exit', (code) => reject(new Error(`the service ended with ${code}`)))
  })
  return { client: () => new Client(url), kill: () => child.kill('SIGKILL') }
}

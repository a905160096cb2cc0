import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'

const root = path.resolve(import.meta.dirname, '..')

export interface RunningService {
  address: string
  /** Ends the process at once, as a crash would. */
  kill(): Promise<void>
  /** Starts it again at its address, with everything that it kept. */
  restart(): Promise<RunningService>
}

/** Starts a service with the test build. */
export async function startService({ dist = 'dist-test', port = 0, data = ownData() } = {}): Promise<RunningService> {
  const child = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts'], {
    cwd: root,
    env: {
      ...process.env,
      PORT: String(port),
      HOST: '127.0.0.1',
      DEV: '1',
      LIBRARY_GAMES: '600',
      DATA_DIR: data,
      APP_DIST: path.join(root, dist),
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  process.on('exit', () => child.kill('SIGKILL'))
  const address = await new Promise<string>((resolve, reject) => {
    let output = ''
    child.stdout.on('data', (text: Buffer) => {
      output += text.toString()
      const found = /http:\/\/\S+/.exec(output)
      if (found) resolve(found[0].replace(/\/$/, ''))
    })
    child.on('close', (code) => reject(new Error(`The service ended with ${code}: ${output}`)))
  })
  return {
    address,
    kill: () =>
      new Promise((resolve) => {
        if (child.exitCode !== null || child.signalCode !== null) return resolve()
        child.on('close', () => resolve())
        child.kill('SIGKILL')
      }),
    restart: () => startService({ dist, data, port: Number(new URL(address).port) }),
  }
}

function ownData(): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'xiangqi-'))
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
  return folder
}

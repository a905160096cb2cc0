import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'

function remove(folder: string): void {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch (error) {
    // Somebody else's can't be asked.
    return !(error instanceof Error && 'code' in error && error.code === 'ESRCH')
  }
}

/** A run of tests keeps its files in one folder, which goes with it: its workers and browsers are ended before they have tidied up. */
export default function openTestFolder(): () => void {
  const parent = tmpdir()
  const name = `xiangqi-tests-${process.pid}`
  // Each part of the configuration asks for it.
  if (path.basename(parent) === name) return () => undefined
  // Runs that were killed have left theirs.
  for (const other of readdirSync(parent)) {
    const [, pid] = /^xiangqi-tests-(\d+)$/.exec(other) ?? []
    if (!pid || isRunning(Number(pid))) continue
    try {
      remove(path.join(parent, other))
    } catch {
      // Another user's stays.
    }
  }
  const folder = path.join(parent, name)
  remove(folder)
  mkdirSync(folder)
  process.env.TMPDIR = folder
  return () => remove(folder)
}

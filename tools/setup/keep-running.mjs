import { spawn } from 'node:child_process'
import { root } from './run.mjs'

const running = new Set()
const patience = 2000
let ending = false

function endAll() {
  ending = true
  for (const child of running) child.kill()
}

/** Runs a script that goes on by itself. When one of them ends, all do, and the command with them. */
export function keepRunning(args, env = {}) {
  const child = spawn(process.execPath, args, { cwd: root, env: { ...process.env, ...env }, stdio: 'inherit' })
  running.add(child)
  child.on('close', (code) => {
    running.delete(child)
    if (ending) return
    process.exitCode = code ?? 1
    endAll()
  })
}

// A terminal's Ctrl+C reaches them without us. Told twice at once, they would be cut off in the middle of closing.
process.on('SIGINT', () => {
  ending = true
  setTimeout(endAll, patience).unref()
})
process.on('SIGTERM', endAll)

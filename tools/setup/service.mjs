/*
 * Runs the service as a child process that shares this terminal, and ties the two lifetimes
 * together.
 */
import { spawn } from 'node:child_process'
import { root } from './run.mjs'

/** Starts the service, which prints its address; both end together. */
export function startService(env, { watch = false } = {}) {
  const args = watch ? ['node_modules/tsx/dist/cli.mjs', 'watch', 'service/main.ts'] : ['--import', 'tsx', 'service/main.ts']
  const child = spawn(process.execPath, args, { cwd: root, env: { ...process.env, ...env }, stdio: 'inherit' })
  // Listening replaces Node's own exit on these signals, so this process stays until the child has
  // closed.
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
  child.on('close', (code) => process.exit(code ?? 0))
  return child
}

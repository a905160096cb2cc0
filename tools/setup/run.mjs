/*
 * Runs the tools' child processes from the project's root, and stops the command at import if Node
 * is too old.
 */
import { spawn } from 'node:child_process'
import path from 'node:path'

const [major, minor] = process.versions.node.split('.').map(Number)
// 20.18 is refused, while 20.19 and 21.0 pass: the minor number counts only within 20.
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Node 20.19 or newer is needed, this is ${process.version}.`)
  process.exit(1)
}

export const root = path.resolve(import.meta.dirname, '../..')

/** Runs a program in the project's folder; `quiet` keeps its output back unless it fails. */
export function run(command, args = [], { quiet = false, env = {} } = {}) {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, {
      cwd: root,
      env: { ...process.env, ...env },
      stdio: quiet ? ['ignore', 'pipe', 'pipe'] : 'inherit',
    })
    let output = ''
    child.stdout?.on('data', (text) => (output += text))
    child.stderr?.on('data', (text) => (output += text))
    child.on('error', reject)
    // `close` comes after the output streams have ended, so the text is complete here. A program
    // killed by a signal has code null and is rejected too.
    child.on('close', (code) => {
      if (code === 0) return resolve(output)
      if (output) process.stderr.write(output)
      reject(new Error(`${[command, ...args].join(' ')} ended with ${code}`))
    })
  })
}

/** A program of an installed package. */
export function bin(name, args, options) {
  return run(path.join(root, 'node_modules/.bin', name), args, options)
}

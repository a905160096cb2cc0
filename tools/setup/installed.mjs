/*
 * Runs `npm ci` only when the lock file differs from the copy saved in node_modules after the last
 * successful install.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { root, run } from './run.mjs'

const lockFile = path.join(root, 'package-lock.json')
const mark = path.join(root, 'node_modules/.installed-lock')

/** Installs the packages when package-lock.json isn't the one last installed. */
export async function ensureInstalled() {
  const wanted = readFileSync(lockFile, 'utf8')
  if (read(mark) === wanted) return
  console.log('Installing packages …')
  await run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund'], { quiet: true })
  writeFileSync(mark, wanted)
}

function read(file) {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    // No readable mark counts as not installed: null never equals the lock file's text.
    return null
  }
}

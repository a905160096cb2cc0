import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'

/** A run of tests keeps its files in one folder, which goes with it: its workers and browsers are ended before they have tidied up. */
export default function openTestFolder(): () => void {
  const folder = mkdtempSync(path.join(tmpdir(), 'xiangqi-tests-'))
  process.env.TMPDIR = folder
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}

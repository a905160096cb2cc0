/*
 * Runs an engine pool against small shell scripts that stand in for an engine program, and checks
 * that a question gets an answer even when the program fails. A sound program is opened once
 * without a warning; a bad one is opened three times, warned of once, and the spare engine's score
 * of 0 is taken.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { startFen } from '@/rules/position'
import { FakeEngine } from '../testing/fake-engine'
import { EnginePool } from './engine-pool'
import { nativeProgram } from './engine-program'
import { readPosition } from './position'
import { UciEngine } from './uci-engine'

const position = readPosition(startFen)

/** An engine that answers every search with this. */
function programThat(answers: string): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'engine-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = path.join(folder, 'engine')
  // Answering `isready` lets the opening succeed, so that a fault shows up first at `go`.
  writeFileSync(file, `#!/bin/sh\nwhile read -r line; do case "$line" in isready) echo readyok;; go*) ${answers};; esac; done\n`)
  chmodSync(file, 0o755)
  return file
}

// The programs are written inside the test, since `onTestFinished` needs a running one. `e2e4`
// becomes e1e3 in our ranks, and e1 is empty at the start, so the move counts as nonsense.
it.for<[string, () => string, number]>([
  ['answers', () => programThat('echo "info depth 5 multipv 1 score cp 7 nodes 1 time 1 pv h3e3 h10g8"; echo "bestmove h3e3"'), 7],
  ['answers nonsense', () => programThat('echo "info depth 5 multipv 1 score cp 7 nodes 1 time 1 pv e2e4"; echo "bestmove e2e4"'), 0],
  ['dies', () => programThat('exit 1'), 0],
  ['isn’t there', () => '/nowhere/engine', 0],
])('loses no question to a program that %s', async ([, write, score]) => {
  const program = write()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const opened = vi.fn(() => new UciEngine(nativeProgram(program)))
  const pool = new EnginePool(opened, 1, { spare: () => new FakeEngine() })
  onTestFinished(() => pool.close())
  const lines = await pool.run({ position, multiPv: 1, movetime: 100 }, { urgency: 'analysis', owner: 1 })
  expect([lines?.[0]?.[0]?.score, opened.mock.calls.length, warn.mock.calls.length]).toEqual(score ? [7, 1, 0] : [0, 3, 1])
  warn.mockRestore()
})

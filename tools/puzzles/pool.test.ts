/*
 * Writes, damages and reopens a pool file in a temporary folder, with a new `Pool` each time, so
 * that what counts is what the file holds.
 */
import { appendFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { Pool } from './pool'
import type { Puzzle } from './puzzle'

it('keeps each puzzle once, also after a stop in the middle of a line', () => {
  const folder = mkdtempSync(join(tmpdir(), 'puzzles-'))
  const file = join(folder, 'cache', 'pool.jsonl')
  const puzzle = (position: string): Puzzle => {
    return { position, mate: 1, source: 'attack', family: position, keys: [], quietKeys: 0, captures: false }
  }
  new Pool(file).add([puzzle('one'), puzzle('two'), puzzle('one')])
  // Half a line without its line break, as a stop while writing leaves it. `four` must not end up
  // on it.
  appendFileSync(file, '{"position":"thr')
  new Pool(file).add([puzzle('two'), puzzle('four')])
  expect(new Pool(file).puzzles.map(({ position }) => position)).toEqual(['one', 'two', 'four'])
  rmSync(folder, { recursive: true })
})

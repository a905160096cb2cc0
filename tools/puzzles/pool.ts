/*
 * Collects puzzles in memory and in a file with one JSON object a line, each position once.
 * Reading the file and adding new finds both go through `keep`, which decides what is a repeat.
 */
import { appendFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { Puzzle } from './puzzle'

/** Every puzzle found so far, in a file that outlives a stop. */
export class Pool {
  readonly puzzles: Puzzle[] = []
  private readonly positions = new Set<string>()
  private readonly file: string

  constructor(file: string) {
    this.file = file
    mkdirSync(dirname(file), { recursive: true })
    if (!existsSync(file)) return
    const text = readFileSync(file, 'utf8')
    // a stop may have cut the last line short
    if (text !== '' && !text.endsWith('\n')) appendFileSync(file, '\n')
    // A cut line lacks its closing brace and is skipped before `JSON.parse` could throw.
    for (const line of text.split('\n')) if (line.endsWith('}')) this.keep(JSON.parse(line))
  }

  add(puzzles: readonly Puzzle[]): void {
    // `keep` also stores, so a position that comes twice in the same batch is written once.
    const fresh = puzzles.filter((puzzle) => this.keep(puzzle))
    if (fresh.length > 0) appendFileSync(this.file, fresh.map((puzzle) => JSON.stringify(puzzle) + '\n').join(''))
  }

  private keep(puzzle: Puzzle): boolean {
    if (this.positions.has(puzzle.position)) return false
    this.positions.add(puzzle.position)
    this.puzzles.push(puzzle)
    return true
  }
}

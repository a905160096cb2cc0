import { createHash } from 'node:crypto'
import { cellsOfFen, countPieces, mirrorCells, type Cells } from './position-cells'
import type { Puzzle } from './puzzle'
import { checkedLevels, rowsByMate } from './series'

const familyLimit = 3
/** Share of the levels that come from games, as far as there are good ones. */
const gameShare = 0.45
/** So many levels in a row are won by different pieces. */
const patternGap = 5

/** All levels in their order. Throws when there are too few puzzles for them. */
export function chooseLevels(puzzles: readonly Puzzle[]): Puzzle[] {
  const ranked = scatter(puzzles).sort((one, other) => flawsOf(one) - flawsOf(other))
  const shelf = new Shelf()
  const levels: Puzzle[] = []
  const missing: string[] = []
  for (const [length, count] of Object.entries(rowsByMate)) {
    const fitting = ranked.filter(({ mate }) => mate === Number(length))
    const places = checkedLevels.map((level) => level - levels.length).filter((place) => place >= 0 && place < count)
    const free = count - places.length
    const starts = shelf.take(fitting.filter(({ source }) => source === 'check').sort(screenedFirst), places.length)
    const games = shelf.take(fitting.filter((puzzle) => puzzle.source === 'game' && flawsOf(puzzle) < 3), Math.round(free * gameShare))
    const others = shelf.take(fitting.filter(({ source }) => source !== 'check'), free - games.length)
    const fixed = new Map(starts.map((start, index) => [places[index], start]))
    const row = separatePatterns(scatter([...games, ...others]), fixed)
    if (row.length < count) missing.push(`${count - row.length} of ${length} moves`)
    levels.push(...row)
  }
  if (missing.length > 0) throw new Error(`too few puzzles: ${missing.join(', ')}`)
  return levels
}

/** An order by chance, but each puzzle keeps its place among the others when more are found. */
function scatter(puzzles: readonly Puzzle[]): Puzzle[] {
  const places = new Map(puzzles.map(({ position }) => [position, createHash('md5').update(position).digest('hex')]))
  const placeOf = ({ position }: Puzzle) => places.get(position) ?? ''
  return [...puzzles].sort((one, other) => (placeOf(one) < placeOf(other) ? -1 : 1))
}

/** Hands out puzzles, but no board twice, mirrored ones included, and few of a family. */
class Shelf {
  private readonly boards = new Set<string>()
  private readonly families = new Map<string, number>()

  take(puzzles: readonly Puzzle[], count: number): Puzzle[] {
    const taken: Puzzle[] = []
    for (const puzzle of puzzles) {
      if (taken.length >= count) break
      const cells = cellsOfFen(puzzle.position)
      const board = [cells.join('.'), mirrorCells(cells).join('.')].sort()[0]
      const relatives = this.families.get(puzzle.family) ?? 0
      if (this.boards.has(board) || relatives >= familyLimit) continue
      this.boards.add(board)
      this.families.set(puzzle.family, relatives + 1)
      taken.push(puzzle)
    }
    return taken
  }
}

/** The best puzzle has one winning first move, a check that takes nothing, and neither a bare nor a crowded board. */
function flawsOf({ position, keys, quietKeys, captures, source }: Puzzle): number {
  const pieces = countPieces(cellsOfFen(position))
  return 3 * Math.min(keys.length - 1, 3) + 6 * quietKeys + (captures ? 4 : 0)
    + (pieces < 4 ? 5 : pieces < 6 ? 1 : 0) + (source !== 'game' && pieces > 13 ? 2 : 0)
}

/** Red's own chariot stands between its general and the cannon that gives check. */
function isScreenedByChariot({ position }: Puzzle): boolean {
  const cells = cellsOfFen(position)
  const general = cells.indexOf('K')
  const file = cells.filter((letter, square) => letter !== '' && square > general && (square - general) % 9 === 0)
  return file.join('').startsWith('Rc')
}

function screenedFirst(one: Puzzle, other: Puzzle): number {
  return Number(isScreenedByChariot(other)) - Number(isScreenedByChariot(one))
}

/** The pieces red attacks with, the one that begins first. */
function patternOf({ position, keys }: Puzzle): string {
  const cells: Cells = cellsOfFen(position)
  const [file = '', rank = ''] = keys[0]
  const first = cells['abcdefghi'.indexOf(file) + 9 * Number(rank)]
  return first + cells.filter((letter) => /[RNCP]/.test(letter)).sort().join('')
}

/** Puts the puzzles in a row around those whose places are fixed. */
function separatePatterns(puzzles: readonly Puzzle[], fixed: ReadonlyMap<number, Puzzle>): Puzzle[] {
  const left = [...puzzles]
  const row: Puzzle[] = []
  while (left.length > 0 || fixed.has(row.length)) {
    const next = fixed.get(row.length + 1)
    const near = [...row.slice(1 - patternGap), ...(next ? [next] : [])].map(patternOf)
    const index = left.findIndex((puzzle) => !near.includes(patternOf(puzzle)))
    row.push(fixed.get(row.length) ?? left.splice(Math.max(0, index), 1)[0])
  }
  return row
}
